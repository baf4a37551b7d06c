/** Refusals that tasks, events and notes share. */
import { refusedInWords } from "../../platform/requests/refused.ts";

export const USER_NOT_FOUND = refusedInWords(404, "Kullanıcı bulunamadı / User not found");
export const TITLE_REQUIRED = refusedInWords(400, "Başlık zorunludur / A title is required");
export const TITLE_EMPTY = refusedInWords(400, "Başlık boş olamaz / The title cannot be empty");
export const NOTE_NOT_FOUND = refusedInWords(404, "Not bulunamadı / Note not found");
