/**
 * Reads only the listed fields of a collection's records, and `_id`:
 *
 *     const people = await pick(Employees, ["firstName", "partnerDetails.nino"]).find({ companyId });
 *
 * The result has no other field, so code that uses one by mistake doesn't compile. Fields that the schema hides
 * (`select: false`) are listed like any other.
 */
import type { Model, QueryFilter, Types } from "mongoose";

type FieldOf<R> = keyof R & string;
export type PathOf<R> = "_id" | FieldOf<R> | `${FieldOf<R>}.${string}`;

/** The value at a field, also if only some members of a union have it. MongoDB looks into each item of a list. */
type ValueAt<R, Field> = R extends readonly (infer Item)[]
  ? ValueAt<Item, Field>
  : R extends object
    ? Field extends keyof R
      ? R[Field]
      : never
    : never;

/** `Path` if the record has such a path, else `never`. */
type Existing<R, Path> = Path extends `${infer Field}.${infer Inner}`
  ? Existing<ValueAt<R, Field>, Inner> extends never
    ? never
    : Path
  : Path extends "_id"
    ? Path
    : [ValueAt<R, Path>] extends [never]
      ? never
      : Path;

/** "payment.period" → "payment" */
type First<Path extends string> = Path extends `${infer Field}.${string}` ? Field : Path;
/** "payment.period" → "period" */
type Rest<Path extends string, Field extends string> = Path extends `${Field}.${infer Inner}`
  ? Inner
  : never;

/** `R` with nothing but the fields at these paths. */
type Fields<R, Path extends string> = R extends readonly (infer Item)[]
  ? Fields<Item, Path>[]
  : R extends object
    ? {
        [Field in keyof R as Field extends First<Path> ? Field : never]: Field extends Path
          ? R[Field]
          : Fields<R[Field], Rest<Path, Field & string>>;
      }
    : R;

/** Fields to read. A path that the record doesn't have doesn't compile. */
export type Paths<R, Path extends string> = readonly (Path & Existing<R, Path>)[];

/** The type of a record that `pick` read. */
export type Picked<R, Path extends string> = Fields<R, Path> & { _id: Types.ObjectId };

export function pick<R, const Path extends PathOf<R>>(model: Model<R>, paths: Paths<R, Path>) {
  type Found = Picked<R, Path>;
  const fields = [...paths];
  return {
    find: (filter: QueryFilter<R>) => model.find(filter).select(fields).lean<Found[]>(),
    findOne: (filter: QueryFilter<R>) => model.findOne(filter).select(fields).lean<Found>(),
    findById: (id: unknown) => model.findById(id).select(fields).lean<Found>(),
  };
}
