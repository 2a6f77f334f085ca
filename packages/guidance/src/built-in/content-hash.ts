// Written by `npm run hash-guides`.
export const bundledGuidanceCatalogHash = '92dd6ef575c608dd4390bf6ed0094a79f92241a72be817120b88b6bee44e71a4';
