// The on-device demo business and its network boundary.
export {};
