// Printer settings, transports, queue, print flows, labels, print templates.
export {};
