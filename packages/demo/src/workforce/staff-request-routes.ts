/*
 * Stores availability per employee, and time-off and correction requests in lists that share one
 * set of routes. A request starts as PENDING, and approving or rejecting it changes the same
 * record in place. Availability is a single value per employee that is replaced whole.
 */
import { append, route } from '../routes';
import { requireById, type WorkforceRequest, type WorkforceRoute } from './request';
import { OWNER_ID } from './workforce-store';

/**
 * Without an employee in the query, the owner's availability is read or written.
 */
function availability({ store, method, sent, body, employeeId = OWNER_ID }: WorkforceRequest) {
  // A function rather than a value, so that the final return reads what was just written.
  const storedRows = () => store.availability.get(employeeId) ?? [];
  if (method === 'POST') {
    // Compares JSON text, so order counts, of rows as well as of keys; the caller has to send the
    // rows back just as it received them. With nothing stored yet, it must send an empty list.
    if (JSON.stringify(storedRows()) !== JSON.stringify(body.expectedRows)) {
      throw new Error('Availability changed. Refresh and try again.');
    }
    store.availability.set(employeeId, body.rows);
  }
  // PUT stores what was sent without the comparison that POST makes.
  if (method === 'PUT') store.availability.set(employeeId, sent);
  return storedRows();
}

/** Requests that wait for a manager, whose last review holds. */
function reviewedRequests(path: string, list: 'timeOff' | 'corrections'): WorkforceRoute[] {
  const review = (word: string, status: 'APPROVED' | 'REJECTED'): WorkforceRoute =>
    route('ANY', `${path}/{n}/${word}`, ({ store, id, body }) =>
      Object.assign(requireById(store[list], id, 'Request not found.'), { status, reviewerNotes: body.reviewerNotes }),
    );

  return [
    route('POST', path, ({ store, body, newId }) => append(store[list], { ...body, id: newId(), status: 'PENDING' })),
    route('ANY', path, ({ store, employeeId }) =>
      store[list].filter(({ userId }) => employeeId === undefined || userId === employeeId),
    ),
    review('approve', 'APPROVED'),
    review('reject', 'REJECTED'),
  ];
}

/** What employees ask for: when they can work, time off, and corrections of their hours. */
export const staffRequestRoutes: readonly WorkforceRoute[] = [
  route('ANY', 'availability', availability),
  ...reviewedRequests('time-off', 'timeOff'),
  ...reviewedRequests('corrections', 'corrections'),
];
