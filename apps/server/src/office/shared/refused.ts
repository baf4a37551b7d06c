import type { Response } from "express";

/** A refusal as a value: a service returns it, and the handler's wrapper sends it. */
export class Refused {
  readonly status: number;
  readonly message: string;
  readonly code: string | undefined;

  constructor(status: number, message: string, code?: string) {
    this.status = status;
    this.message = message;
    this.code = code;
  }

  send(res: Response): void {
    res.status(this.status).json({ success: false, code: this.code, message: this.message });
  }
}

export const USER_NOT_FOUND = new Refused(404, "Kullanıcı bulunamadı / User not found");
export const TITLE_REQUIRED = new Refused(400, "Başlık zorunludur / A title is required");
export const TITLE_EMPTY = new Refused(400, "Başlık boş olamaz / The title cannot be empty");
export const NOTE_NOT_FOUND = new Refused(404, "Not bulunamadı / Note not found");
