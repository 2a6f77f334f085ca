// Guest profiles and loyalty.
export {};
