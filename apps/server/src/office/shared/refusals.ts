/** Refusals that tasks, events and notes share. */
import { withMessage } from "../../platform/requests/refused.ts";

export const USER_NOT_FOUND = withMessage(404, "Kullanıcı bulunamadı / User not found");
export const TITLE_REQUIRED = withMessage(400, "Başlık zorunludur / A title is required");
export const TITLE_EMPTY = withMessage(400, "Başlık boş olamaz / The title cannot be empty");
export const NOTE_NOT_FOUND = withMessage(404, "Not bulunamadı / Note not found");
