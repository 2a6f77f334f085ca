type Bytes = Uint8Array<ArrayBuffer>;

/** A request on its way, as a platform carries it. */
export interface Exchange {
  /** The next chunk of the reply's body, or null at its end. */
  read(): Promise<Bytes | null>;
  /** Ends the request at the far side. */
  abort(): void;
}

/** Waits for `work`, but fails with the signal's reason as soon as that is aborted. */
export function untilAborted<Result>(signal: AbortSignal, work: Promise<Result>, abort: () => void): Promise<Result> {
  return new Promise((resolve, reject) => {
    const onAbort = () => {
      reject(signal.reason);
      abort();
    };
    if (signal.aborted) onAbort();
    else signal.addEventListener('abort', onAbort, { once: true });
    void work.then(resolve, reject).finally(() => signal.removeEventListener('abort', onAbort));
  });
}

/** A reply's body that fails with the signal's reason, and ends the request when aborted or cancelled. */
export function abortableBody(signal: AbortSignal, exchange: Exchange): ReadableStream<Bytes> {
  let isOver = false;
  let onAbort = () => {};
  const finish = () => {
    isOver = true;
    signal.removeEventListener('abort', onAbort);
  };

  return new ReadableStream<Bytes>({
    start(controller) {
      onAbort = () => {
        finish();
        controller.error(signal.reason);
        exchange.abort();
      };
      if (signal.aborted) onAbort();
      else signal.addEventListener('abort', onAbort);
    },
    async pull(controller) {
      const chunk = await exchange.read().catch((error: unknown) => {
        finish();
        throw error;
      });
      if (isOver) return;
      if (chunk) return controller.enqueue(chunk);
      finish();
      controller.close();
    },
    cancel() {
      finish();
      exchange.abort();
    },
  });
}
