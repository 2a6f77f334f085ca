import { waitAtMost, WAIT_MS } from '@brivel/api';

/** The employee can do nothing meanwhile. Trying again is safe: each change of the workday reads the status first. */
export const answerOf = <Reply>(call: Promise<Reply>): Promise<Reply> => waitAtMost(WAIT_MS.staff, call);
