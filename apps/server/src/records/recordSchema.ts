/** The schema of a collection. A field that its type has and its schema lacks would be lost without a word. */
import { type Model, Schema, type SchemaDefinition } from "mongoose";

/** Mongoose adds these itself. */
type OwnFields = "_id" | "createdAt" | "updatedAt";

type EveryField<Fields> = SchemaDefinition<Fields> & {
  [Name in Exclude<keyof Fields, OwnFields>]-?: unknown;
};

export function recordSchema<Fields, Type = Model<Fields, any, any, any>, Methods = {}>(
  definition: EveryField<Fields>,
  options?: ConstructorParameters<typeof Schema<Fields, Type, Methods>>[1],
): Schema<Fields, Type, Methods> {
  return new Schema<Fields, Type, Methods>(definition, options);
}
