/** A request that is answered with an error: {message, statusCode, code, error}. */
export class Refusal extends Error {
  readonly status: number;
  readonly code: string;
  readonly details: object;

  constructor(status: number, code: string, message: string, details: object = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
  }

  toBody(): object {
    return { message: this.message, statusCode: this.status, code: this.code, error: this.code, ...this.details };
  }
}

export function refuse(status: number, code: string, message: string, details?: object): never {
  throw new Refusal(status, code, message, details);
}
