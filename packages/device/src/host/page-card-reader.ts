import { isRecord } from '../unknown';
import { text, type Handlers } from './arguments';

/** Passes one page's calls on to the stand-in card reader at `address` (see cards/counter-protocol.ts). */
export function createPageCardReader(address: string | undefined) {
  const pageGone = new AbortController();

  const handlers: Handlers<'cardReader'> = {
    async 'cardReader.call'(name, params) {
      if (!address) throw new Error('The device host has no card reader.');
      if (!/^[a-z]+$/i.test(text(name))) throw new Error('The card reader has no such call.');
      const reply = await fetch(`${address.replace(/\/$/, '')}/${text(name)}`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(params),
        redirect: 'error',
        signal: pageGone.signal,
      }).catch((cause: unknown) => {
        throw new Error('The card reader does not answer.', { cause });
      });
      const answer = await reply.text();
      // An answer without an error counts as a success, so only a whole record with the status 200 may pass.
      if (reply.status !== 200 || !isRecord(JSON.parse(answer))) {
        throw new Error(`The card reader gave no usable answer (status ${reply.status}).`);
      }
      return answer;
    },
  };

  return { handlers, release: () => pageGone.abort() };
}
