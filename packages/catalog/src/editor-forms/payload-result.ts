/** What to send, or the sentence that says why the form can't be saved. */
export type PayloadResult<Payload> =
  | { readonly ok: true; readonly payload: Payload }
  | { readonly ok: false; readonly message: string };

export const accepted = <Payload>(payload: Payload): PayloadResult<Payload> => ({ ok: true, payload });
export const refused = (message: string): PayloadResult<never> => ({ ok: false, message });
