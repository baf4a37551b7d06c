/** A part of a record that has fields but no id of its own. */
import { Schema, type SchemaDefinition } from "mongoose";

export function subRecord(definition: SchemaDefinition): Schema {
  return new Schema(definition, { _id: false });
}
