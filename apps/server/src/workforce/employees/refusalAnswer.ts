/** Refusals as a status and body, so that an import can return the same refusal for a single row. */
import type { Refusal, StatusRefusal } from "@quorvex/contracts/refusal";
import type { Response } from "express";
import { bothLanguages } from "../../platform/requests/answers.ts";

export interface RefusalAnswer {
  status: number;
  body: { success: false; code: string; message: string; field?: string; [extra: string]: unknown };
}

interface Refused extends Refusal, Partial<Pick<StatusRefusal, "detail">> {
  /** By default 400. */
  status?: number;
}

function bodyOf({ code, field, detail }: Refused, message: string, extra: object) {
  const about = { ...(field !== undefined && { field }), ...(detail !== undefined && { detail }) };
  return { success: false, code, message, ...about, ...extra } as const;
}

export function refusedWith(refusal: Refused, extra: object = {}): RefusalAnswer {
  return { status: refusal.status ?? 400, body: bodyOf(refusal, bothLanguages(refusal), extra) };
}

/** For APIs that return the languages separately: `message` in Turkish, `messageEn` in English. */
export function refusedApart(refusal: Refused, extra: object = {}): RefusalAnswer {
  const texts = { messageEn: refusal.en, ...extra };
  return { status: refusal.status ?? 400, body: bodyOf(refusal, refusal.tr, texts) };
}

export function sendRefusal(res: Response, { status, body }: RefusalAnswer): Response {
  return res.status(status).json(body);
}
