/** Where network printers take raw bytes unless they were set up otherwise. */
export const DEFAULT_PRINTER_PORT = 9100;
