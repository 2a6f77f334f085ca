import { waitAtMost } from '@brivel/api';

/** The employee can do nothing meanwhile. Trying again is safe: each change of the workday reads the status first. */
const LONGEST_WAIT_MS = 20_000;

export const answerOf = <Reply>(call: Promise<Reply>): Promise<Reply> => waitAtMost(LONGEST_WAIT_MS, call);
