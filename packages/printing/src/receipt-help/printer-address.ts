/** No leading zeros: some resolvers read "010" as eight. */
const OCTET = /^(?:0|[1-9]\d{0,2})$/;

/** Whether a typed address could be a printer's on the local network. */
export function isPrinterIpv4Address(text: string): boolean {
  const address = text.trim();
  const parts = address.split('.');
  if (parts.length !== 4 || !parts.every((part) => OCTET.test(part) && Number(part) <= 255)) return false;
  const first = Number(parts[0]);
  return first >= 1 && first <= 223 && address !== '127.0.0.1';
}
