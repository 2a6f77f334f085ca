// Scanners, licences, scales.
export {};
