/** Collection `notes`: private notes. Written by `office/notes`; the reminders read it. */
import {
  type Note as NoteFields,
  NOTE_LIMITS,
  NOTE_STATUSES,
  REMINDER_OFFSETS,
  REMINDER_REPEATS,
} from "@quorvex/contracts/note";
import mongoose, { type Types } from "mongoose";
import { logFor } from "../../platform/log.ts";
import { invalidFields } from "../invalidFields.ts";
import { subRecord } from "../subRecord.ts";
import {
  personType,
  requiredId,
  requiredText,
  subject,
  template,
  WORKSPACE_OPTIONS,
} from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type Note = NoteFields<Types.ObjectId, Date>;

const log = logFor("Note");

/**
 * Date, offset and repeat are optional here because a reminder that is off needs none of them.
 * `brokenRule` asks for them once `enabled` is true.
 */
const reminderSchema = subRecord({
  enabled: { type: Boolean, default: false },
  date: Date,
  offset: { type: String, enum: REMINDER_OFFSETS },
  repeat: { type: Number, enum: REMINDER_REPEATS },
});

const schema = recordSchema<Note>(
  {
    ownerId: { ...requiredId, index: true },
    ownerType: personType,
    type: template,
    title: { ...requiredText, maxlength: NOTE_LIMITS.title },
    description: { type: String, trim: true, default: "", maxlength: NOTE_LIMITS.description },
    status: { type: String, enum: NOTE_STATUSES, default: "normal" },
    ...subject,
    reminder: { type: reminderSchema, default: () => ({ enabled: false }) },
  },
  { ...WORKSPACE_OPTIONS, collection: "notes" },
);

/** The first rule across fields that the note breaks, with the fields at fault. */
function brokenRule({ type, company, employee, reminder }: Note) {
  if (type === "company" && !company) {
    return { message: "Şirket notu için company alanı zorunludur", fields: ["company"] };
  }
  // This holds for every note type, not just "company": an employee is accepted only together with
  // a company.
  if (employee && !company) {
    return { message: "Employee yalnızca company set ise verilebilir", fields: ["employee"] };
  }
  // With the reminder off, leftover date, offset or repeat values are not looked at and do no
  // harm.
  if (!reminder.enabled) return null;
  // A missing date returns at once. A reminder without date, offset and repeat is thus reported
  // for `reminder.date` alone, and the other two appear on the next attempt.
  if (!reminder.date) {
    return { message: "Hatırlatma açıkken date zorunludur", fields: ["reminder.date"] };
  }
  // The test is for a falsy value, so a repeat of 0 counts as missing, like an absent one. With an
  // offset set and no repeat, the result is ["reminder.repeat"].
  const fields = (["offset", "repeat"] as const)
    .filter((field) => !reminder[field])
    .map((field) => `reminder.${field}`);
  return fields.length > 0
    ? { message: "Hatırlatma açıkken offset ve repeat zorunludur", fields }
    : null;
}

// Throwing here skips the field validators, so a refusal names only the first broken rule.
schema.pre("validate", function checkRules() {
  // `this` is the whole document, which the rules across fields need. Mongoose runs this hook on
  // `save` and `validate`, not on query updates such as `updateOne`, so a note changed that way
  // has to be checked by its writer.
  const broken = brokenRule(this);
  if (!broken) return;
  log.warn(broken.message);
  throw invalidFields(broken.fields, broken.message);
});

schema.index({ ownerId: 1, ownerType: 1, createdAt: -1 });
// The final `_id` gives notes created in the same millisecond a fixed order, so a list read page
// by page can continue after an exact note.
schema.index({ ownerId: 1, ownerType: 1, createdAt: -1, _id: -1 });
schema.index({ "reminder.enabled": 1, "reminder.date": 1 });
schema.index({ company: 1, createdAt: -1 });

export const Notes = mongoose.model("Note", schema);
