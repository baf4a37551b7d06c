/** Collection `admin_support_notes`: the administrators' notes on a ticket. The main API never reads it. */
import type { SupportNote } from "@quorvex/contracts/api/admin/support";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

const requiredId = { type: Schema.Types.ObjectId, required: true };

/**
 * The author's name is copied into the note, so it can be shown without a lookup, but it doesn't
 * follow a later change of name.
 */
const schema = recordSchema<SupportNote<Types.ObjectId, Date>>(
  {
    ticketId: requiredId,
    text: { type: String, required: true },
    authorId: requiredId,
    authorName: { type: String, required: true },
  },
  { timestamps: { updatedAt: false }, versionKey: false, collection: "admin_support_notes" },
);

// Gives a ticket's notes in the order they were written.
schema.index({ ticketId: 1, createdAt: 1 });

export const AdminSupportNotes = mongoose.model("AdminSupportNote", schema);
