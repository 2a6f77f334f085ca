export const cleanScan = (text: string): string => text.replace(/[\r\n\t]/g, '').trim();
