/** Ends a run whose result is no longer wanted. Nobody is told. */
export class Abandoned extends Error {}

export function insist(isStillWanted: boolean): asserts isStillWanted {
  if (!isStillWanted) throw new Abandoned();
}

/** Gives what the work gives, and abandons the run if it is no longer wanted by then. */
export type Wait = <Result>(work: Promise<Result>) => Promise<Result>;

export const waitWhile =
  (isStillWanted: () => boolean): Wait =>
  async (work) => {
    const result = await work;
    insist(isStillWanted());
    return result;
  };
