// Orders as receipts, kitchen tickets and reports: text, HTML, printer bytes.
export {};
