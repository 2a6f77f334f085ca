/** A form's answer: its cleaned values, or the one sentence that refuses it. */
export type Verdict<Cleaned = object> = ({ ok: true; message?: undefined } & Cleaned) | Refusal;

interface Refusal {
  ok: false;
  message: string;
}

export const refused = (message: string): Refusal => ({ ok: false, message });
