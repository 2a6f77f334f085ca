import { asRecord } from '@brivel/core/values';

/** Puts a call to the test counter's card reader, which also has the form for typed cards. Throws while that is out of reach. */
export const createCounterCalls = (readerUrl: string | undefined) =>
  async function ask(name: string, params: object = {}) {
    if (!readerUrl) throw new Error('There is no card reader.');
    const reply = await fetch(`${readerUrl}/${name}`, { method: 'POST', body: JSON.stringify(params) });
    return asRecord(await reply.json());
  };

export const outOfReach = () => ({ error: { code: 'Failed', message: 'The card provider does not answer.' } });
