// The logo and brand images.
export {};
