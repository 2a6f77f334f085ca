// Theme-aware building blocks of every screen.
export {};
