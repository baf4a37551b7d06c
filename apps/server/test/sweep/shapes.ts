/**
 * Reduces a declared type to what the sweep needs: its fields, and an example of each value. A type that
 * isn't understood here counts as text, so its field is still tested.
 */
import type { ESTree } from "vite";
import { findDeclaration, type Found, nameOf, valueOf } from "./declarations.ts";

/**
 * An optional field is left out of a plausible request, but its place is still tested.
 */
export type Fields = Record<string, { shape: Shape; isOptional: boolean }>;

/**
 * A choice without values stands for null or undefined. `takesAnything` marks an `unknown` type,
 * which otherwise counts as text.
 */
export type Shape =
  | { kind: "text" | "number" | "boolean" | "day"; takesAnything?: true }
  | { kind: "choice"; values: unknown[] }
  | { kind: "list"; item: Shape }
  | { kind: "object"; fields: Fields };

/**
 * What a name means at one point: `file` is where its declaration is looked up, and
 * `typeArguments` holds the type parameters, already reduced to shapes.
 */
interface Scope {
  file: string;
  typeArguments: ReadonlyMap<string, Shape>;
  /** The named types being expanded, to stop at a recursive one. */
  expanding: readonly Found["node"][];
}

const TEXT: Shape = { kind: "text" };
const NOTHING: Shape = { kind: "choice", values: [] };

/**
 * When a name occurs twice, the last entry wins. The order in `merged` therefore decides which
 * field is kept.
 */
const object = (entries: [string, Fields[string]][]): Shape => ({
  kind: "object",
  fields: Object.fromEntries(entries),
});
/**
 * A shape that isn't an object has no fields, so it adds nothing to a merge.
 */
const fieldsOf = (shape: Shape) => Object.entries(shape.kind === "object" ? shape.fields : {});
const valuesOf = (shape: Shape) => (shape.kind === "choice" ? shape.values : []);
const merged = (shapes: readonly Shape[]) => object(shapes.flatMap(fieldsOf));
const partial = (shape: Shape) =>
  object(fieldsOf(shape).map(([name, field]) => [name, { ...field, isOptional: true }]));

/** A union of objects is its first member, plus the other members' fields as optional ones. */
function union(members: readonly Shape[]): Shape {
  const [first, ...others] = members.filter(({ kind }) => kind === "object");
  // The first member comes last so that its fields win: `{ a: string } | { a: number; b: string }`
  // gives a required text `a` and an optional `b`.
  if (first) return merged([partial(merged(others)), first]);
  const values = members.flatMap(valuesOf).filter((value) => value !== "");
  // A member that isn't a choice wins, so `"a" | number | null` is a number. Otherwise the
  // literals are joined: `"a" | "b" | null` becomes a choice of a and b.
  return members.find(({ kind }) => kind !== "choice") ?? { kind: "choice", values };
}

/**
 * These are found before any declaration of the same name. An argument that is missing arrives as
 * text.
 */
const BUILT_IN: Readonly<Record<string, (first: Shape, second: Shape) => Shape>> = {
  Date: () => ({ kind: "day" }),
  Day: () => ({ kind: "day" }),
  Array: (item) => ({ kind: "list", item }),
  Partial: partial,
  Required: (shape) => shape,
  Readonly: (shape) => shape,
  NonNullable: (shape) => shape,
  Exclude: (shape) => shape,
  Pick: (shape, keys) => object(fieldsOf(shape).filter(([name]) => valuesOf(keys).includes(name))),
  Omit: (shape, keys) => object(fieldsOf(shape).filter(([name]) => !valuesOf(keys).includes(name))),
  // `Record<"a" | "b", number>` gets two required fields, a and b. Keys that can't be listed, such
  // as `string`, get a single field named "key".
  Record: (keys, shape) =>
    object(
      (keys.kind === "choice" ? keys.values : ["key"]).map((key) => [
        String(key),
        { shape, isOptional: false },
      ]),
    ),
};

/**
 * Methods and index signatures are dropped, and a property without a type counts as text.
 */
function properties(signatures: readonly ESTree.TSSignature[], scope: Scope): Shape {
  return object(
    signatures
      .filter((one) => one.type === "TSPropertySignature")
      .map(({ key, optional, typeAnnotation }) => [
        nameOf(key),
        { shape: shapeIn(typeAnnotation?.typeAnnotation, scope), isOptional: optional },
      ]),
  );
}

function declared({ file, node }: Found, given: readonly Shape[], outer: Scope): Shape {
  const isType = node.type === "TSInterfaceDeclaration" || node.type === "TSTypeAliasDeclaration";
  // Without this stop, a recursive type would never end. In `interface Tree { children: Tree[] }`,
  // `children` becomes a list of text.
  if (!isType || outer.expanding.includes(node)) return TEXT;
  const typeArguments = new Map<string, Shape>();
  const scope = { file, typeArguments, expanding: [...outer.expanding, node] };
  for (const [index, parameter] of (node.typeParameters?.params ?? []).entries()) {
    // Given arguments were reduced in the caller's scope, but a default is read in this one. The
    // map fills from left to right, so in `<A, B = A>` the default of B finds A.
    typeArguments.set(parameter.name.name, given[index] ?? shapeIn(parameter.default, scope));
  }
  if (node.type === "TSInterfaceDeclaration") {
    const inherited = node.extends.map((one) => named(one.expression, one.typeArguments, scope));
    // Own properties come after the inherited ones, so that a redeclared field replaces its
    // parent's.
    return merged([...inherited, properties(node.body.body, scope)]);
  }
  // A mapped type such as `FormFields<T>` has the fields of its argument.
  return node.typeAnnotation.type === "TSMappedType"
    ? partial(given[0] ?? TEXT)
    : shapeIn(node.typeAnnotation, scope);
}

function named(
  reference: ESTree.Node,
  typeArguments: ESTree.TSTypeParameterInstantiation | null,
  scope: Scope,
): Shape {
  const name = nameOf(reference);
  const given = (typeArguments?.params ?? []).map((one) => shapeIn(one, scope));
  // A type parameter comes first, because it hides a built-in or declared type with the same name.
  const known =
    scope.typeArguments.get(name) ?? BUILT_IN[name]?.(given[0] ?? TEXT, given[1] ?? TEXT);
  if (known) return known;
  const found = findDeclaration(scope.file, name);
  return found ? declared(found, given, scope) : TEXT;
}

/** `typeof LIST`, for a constant list of literals. */
function constantList(name: string, { file }: Scope): Shape {
  const list = valueOf(findDeclaration(file, name));
  if (list?.type !== "ArrayExpression") return TEXT;
  // Spread elements and other expressions are skipped. The result is a list so that `(typeof
  // LIST)[number]` gives the choice of its literals.
  const values = list.elements.flatMap((one) => (one?.type === "Literal" ? [one.value] : []));
  return { kind: "list", item: { kind: "choice", values } };
}

/**
 * A list ignores the index. For an object, a union of keys gives only the first matching field, in
 * the object's own order.
 */
function indexed(container: Shape, index: Shape): Shape {
  if (container.kind === "list") return container.item;
  return fieldsOf(container).find(([name]) => valuesOf(index).includes(name))?.[1].shape ?? TEXT;
}

function shapeIn(type: ESTree.TSType | null | undefined, scope: Scope): Shape {
  const of = (inner: ESTree.TSType) => shapeIn(inner, scope);
  // oxlint-disable-next-line typescript/switch-exhaustiveness-check -- every other type counts as text
  switch (type?.type) {
    case "TSUnknownKeyword":
      return { kind: "text", takesAnything: true };
    case "TSNumberKeyword":
      return { kind: "number" };
    case "TSBooleanKeyword":
      return { kind: "boolean" };
    case "TSNullKeyword":
    case "TSUndefinedKeyword":
      // Allowing null doesn't make a field optional: `number | null` is still a required number.
      return NOTHING;
    case "TSLiteralType":
      // A template or a negative number isn't a plain literal here, so it counts as text.
      return type.literal.type === "Literal"
        ? { kind: "choice", values: [type.literal.value] }
        : TEXT;
    case "TSArrayType":
      return { kind: "list", item: of(type.elementType) };
    case "TSTypeLiteral":
      return properties(type.members, scope);
    case "TSUnionType":
      return union(type.types.map(of));
    case "TSIntersectionType":
      return merged(type.types.map(of));
    case "TSParenthesizedType":
      return of(type.typeAnnotation);
    case "TSTypeOperator": {
      const shape = of(type.typeAnnotation);
      // `keyof` an object becomes a choice of its field names, which `Pick`, `Omit` and `Record`
      // can use as keys. `readonly` changes nothing.
      const isKeys = type.operator === "keyof" && shape.kind === "object";
      return isKeys ? { kind: "choice", values: Object.keys(shape.fields) } : shape;
    }
    case "TSIndexedAccessType":
      return indexed(of(type.objectType), of(type.indexType));
    case "TSTypeQuery":
      return constantList(nameOf(type.exprName), scope);
    case "TSTypeReference":
      return named(type.typeName, type.typeArguments, scope);
    default:
      return TEXT;
  }
}

/**
 * Starts with no type parameters and nothing being expanded. `file` must be the one in which the
 * names in `type` can be looked up.
 */
export function shapeOf({ file, type }: { file: string; type: ESTree.TSType }): Shape {
  return shapeIn(type, { file, typeArguments: new Map(), expanding: [] });
}
