/** About ten random letters and digits, to keep ids apart. Not for secrets. */
export const randomBase36 = (): string => Math.random().toString(36).slice(2);
