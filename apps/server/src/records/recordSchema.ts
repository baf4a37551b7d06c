/** The schema of a collection. A field that its type has and its schema lacks would be lost without a word. */
import { type Model, Schema, type SchemaDefinition } from "mongoose";

/** Mongoose adds these itself. */
type OwnFields = "_id" | "createdAt" | "updatedAt";

type ItemOf<Value> = NonNullable<Value> extends readonly (infer Item)[] ? Item : NonNullable<Value>;

/** Not a `subRecord`, or one with every field of the part. */
interface Whole<Value> {
  mayHave?: (name: Exclude<keyof ItemOf<Value>, OwnFields>) => void;
}

type EveryField<Fields> = SchemaDefinition<Fields> & {
  [Name in Exclude<keyof Fields, OwnFields>]-?: Whole<Fields[Name]>;
};

export function recordSchema<Fields, Type = Model<Fields, any, any, any>, Methods = {}>(
  definition: EveryField<Fields>,
  options?: ConstructorParameters<typeof Schema<Fields, Type, Methods>>[1],
): Schema<Fields, Type, Methods> {
  return new Schema<Fields, Type, Methods>(definition, options);
}
