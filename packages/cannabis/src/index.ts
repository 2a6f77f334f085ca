// Pure state rules: classification, limits, patients, regulator product records.
export {};
