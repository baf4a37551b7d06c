/** A subdocument schema without `_id`. */
import { Schema, type SchemaDefinition } from "mongoose";

export function subRecord(definition: SchemaDefinition): Schema {
  return new Schema(definition, { _id: false });
}
