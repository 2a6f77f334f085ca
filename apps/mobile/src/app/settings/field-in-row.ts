/** For short fields that share a row which wraps. */
export const FIELD_IN_ROW = { flexGrow: 1, flexBasis: 120 } as const;
