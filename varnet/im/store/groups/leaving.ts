/** Groups that the user leaves or dissolves here: what the server then tells of it is no news to him. */
export const leaving = new Set<string>();
