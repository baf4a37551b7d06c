/** A refusal as a value: a step returns it, and the handler's frame sends it. */
import type { Response } from "express";

export class Refused {
  readonly status: number;
  readonly body: Readonly<{ success: false; code?: string; message?: string }>;

  constructor(status: number, body: { code?: string; message?: string; [key: string]: unknown }) {
    this.status = status;
    this.body = { success: false, ...body };
  }

  send(res: Response): void {
    res.status(this.status).json(this.body);
  }
}

export function withCode(status: number, code: string, message?: string): Refused {
  return new Refused(status, { code, message });
}

export function withMessage(status: number, message: string): Refused {
  return new Refused(status, { message });
}
