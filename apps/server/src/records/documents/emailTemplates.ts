/** Collection `emailtemplates`: users' saved e-mail drafts. */
import { EMAIL_TEMPLATE_CATEGORIES, type EmailTemplate } from "@quorvex/contracts/mail";
import mongoose, { Schema, type Types } from "mongoose";
import { holdsPage } from "../holdsPage.ts";
import { recordSchema } from "../recordSchema.ts";

export type EmailTemplateRow = EmailTemplate<Types.ObjectId, Date>;

const { ObjectId } = Schema.Types;

/**
 * Mongoose trims `title` and `subject` before it validates them, so one of only spaces becomes
 * empty and fails `required`. `body` isn't trimmed: an empty one is refused, but spaces count as
 * content and are kept as typed.
 */
const schema = recordSchema<EmailTemplateRow>(
  {
    ownerId: { type: ObjectId, required: true },
    ownerType: { type: String, enum: ["agent", "employer", "team"], required: true },
    ownerName: String,
    agentId: { type: ObjectId, ref: "Users", required: true, index: true },
    title: { type: String, required: true, trim: true },
    subject: { type: String, required: true, trim: true },
    body: { type: String, required: true },
    category: { type: String, enum: EMAIL_TEMPLATE_CATEGORIES, default: "default", index: true },
  },
  { timestamps: true, collection: "emailtemplates" },
);

schema.index({ agentId: 1, updatedAt: -1 });
schema.index({ ownerId: 1, updatedAt: -1 });
schema.index({ agentId: 1, category: 1 });

// The page is in `body` here, so `path` must follow if the field is renamed; otherwise the hook
// would look for a field that no projection names.
schema.plugin(holdsPage, { path: "body" });

export const EmailTemplates = mongoose.model("EmailTemplate", schema);
