// The first source of the library; replaced by what follows.
