/** Runs work once all earlier work has ended, whether that succeeded or failed. */
export type InTurn = <Result>(work: () => Promise<Result>) => Promise<Result>;

export function createTurns(): InTurn {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    // The failure belongs to the caller, who gets it through `result`.
    last = result.catch(() => undefined);
    return result;
  };
}
