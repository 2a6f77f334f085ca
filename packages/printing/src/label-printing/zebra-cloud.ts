import { buildSettings } from '@brivel/core';
import { device, type Fetch } from '@brivel/device';

export interface ZebraCloudTarget {
  readonly apiKey: string;
  readonly tenant: string;
  readonly serialNumber: string | readonly string[];
}

/** The queue sends one label at a time, so a dead connection would hold up every later one. */
const TIMEOUT_MS = 30_000;

function multipartForm(zpl: string, serialNumbers: readonly string[]) {
  let boundary = `brivel-zpl-${device.clock.now().toString(16)}-${Math.random().toString(16).slice(2)}`;
  const isTaken = () => [zpl, ...serialNumbers].some((text) => text.includes(boundary));
  while (isTaken()) boundary += '-';

  const lines = [
    `--${boundary}`,
    'Content-Disposition: form-data; name="zpl_file"; filename="label.zpl"',
    'Content-Type: text/plain; charset=UTF-8',
    '',
    zpl,
    ...serialNumbers.flatMap((serial) => [`--${boundary}`, 'Content-Disposition: form-data; name="sn"', '', serial]),
    `--${boundary}--`,
  ];
  return { contentType: `multipart/form-data; boundary=${boundary}`, body: `${lines.join('\r\n')}\r\n` };
}

/** Answers the reply's text. It never sends twice: a label whose reply was lost may have printed. */
export async function sendZplToZebraCloud(
  zpl: string,
  { apiKey, tenant, serialNumber }: ZebraCloudTarget,
  send: Fetch = (address, init) => device.http.fetch(address, init),
): Promise<string> {
  const { contentType, body } = multipartForm(zpl, [serialNumber].flat());
  const request = new AbortController();

  async function upload(): Promise<string> {
    const reply = await send(`${buildSettings.ZEBRA_CLOUD_URL}v2/devices/printers/send`, {
      method: 'POST',
      headers: { apikey: apiKey, tenant, 'Content-Type': contentType },
      body,
      signal: request.signal,
    });
    if (!reply.ok) throw new Error(reply.statusText || `Zebra Cloud HTTP ${reply.status}`);
    return reply.text();
  }

  let deadline: ReturnType<typeof setTimeout> | undefined;
  const timedOut = new Promise<never>((_, reject) => {
    deadline = setTimeout(() => {
      reject(new Error('Zebra Cloud did not answer in time.'));
      request.abort();
    }, TIMEOUT_MS);
  });
  return Promise.race([upload(), timedOut]).finally(() => clearTimeout(deadline));
}
