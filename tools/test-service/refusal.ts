/** A request that the service answers with an error status. */
export class Refusal extends Error {
  readonly status: number;
  readonly code?: string;

  constructor(status: number, message: string, code?: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

/** The routes behind the sign-in answer every refusal with a 400, unless it has this code, which makes it a 409. */
export const CONFLICT = 'CONFLICT';
