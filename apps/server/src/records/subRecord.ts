/** A subdocument schema without `_id`. */
import { Schema, type SchemaDefinition } from "mongoose";

/** Remembers its fields for the compiler: `recordSchema` asks for each one that the record's type has. */
export type SubRecord<Name> = Schema & { readonly mayHave?: (name: Name) => void };

/** `leftOut` names fields of the part's type that aren't stored, on purpose. */
export function subRecord<Definition extends SchemaDefinition, LeftOut extends string = never>(
  definition: Definition,
  ..._leftOut: LeftOut[]
): SubRecord<keyof Definition | NoInfer<LeftOut>> {
  return new Schema(definition, { _id: false });
}
