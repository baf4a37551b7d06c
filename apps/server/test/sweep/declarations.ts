/**
 * Finds declarations in the sources of `@quorvex/contracts`. A route's field names exist only as types,
 * so the sweep reads them from the source: a new field is tested without being listed anywhere.
 */
import { readFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import { type ESTree, parseSync } from "vite";

export type Declaration =
  | ESTree.TSInterfaceDeclaration
  | ESTree.TSTypeAliasDeclaration
  | ESTree.VariableDeclarator
  | ESTree.Function;

export interface Found {
  file: string;
  node: Declaration;
}

type Entry = { node: Declaration } | { importedFrom: string; name: string };

const modules = new Map<string, Map<string, Entry>>();

/** The name of an identifier, or the text of a string literal. */
export function nameOf(node: ESTree.Node): string {
  if (node.type === "Identifier") return node.name;
  return node.type === "Literal" ? String(node.value) : "";
}

function entriesOf(statement: ESTree.Node, file: string): [string, Entry][] {
  if (statement.type === "ImportDeclaration") {
    const importedFrom = resolve(dirname(file), statement.source.value);
    return statement.specifiers
      .filter((one) => one.type === "ImportSpecifier")
      .map((one) => [one.local.name, { importedFrom, name: nameOf(one.imported) }]);
  }
  const node = statement.type === "ExportNamedDeclaration" ? statement.declaration : statement;
  if (node?.type === "VariableDeclaration") {
    return node.declarations.map((one) => [nameOf(one.id), { node: one }]);
  }
  if (node?.type === "FunctionDeclaration" && node.id) return [[node.id.name, { node }]];
  const isType = node?.type === "TSInterfaceDeclaration" || node?.type === "TSTypeAliasDeclaration";
  return isType ? [[node.id.name, { node }]] : [];
}

function moduleOf(file: string): Map<string, Entry> {
  const known = modules.get(file);
  if (known) return known;
  const { body } = parseSync(file, readFileSync(file, "utf8")).program;
  const entries = new Map(body.flatMap((statement) => entriesOf(statement, file)));
  modules.set(file, entries);
  return entries;
}

/** Follows imports. Undefined for a built-in name such as `Date`. */
export function findDeclaration(file: string, name: string): Found | undefined {
  const entry = moduleOf(file).get(name);
  if (!entry) return undefined;
  return "node" in entry
    ? { file, node: entry.node }
    : findDeclaration(entry.importedFrom, entry.name);
}

/** A constant's value without `as const` and `satisfies`. */
export function valueOf(found: Found | undefined): ESTree.Expression | undefined {
  let value = found?.node.type === "VariableDeclarator" ? found.node.init : undefined;
  while (value?.type === "TSAsExpression" || value?.type === "TSSatisfiesExpression") {
    value = value.expression;
  }
  return value ?? undefined;
}

/** The object that `found` is, or that the function it calls returns. */
function objectOf(found: Found | undefined): ESTree.Node | null | undefined {
  const value = valueOf(found);
  if (!found || value?.type !== "CallExpression") return value;
  const called = findDeclaration(found.file, nameOf(value.callee))?.node;
  const statements = called?.type === "FunctionDeclaration" ? called.body?.body : [];
  return statements?.find((one) => one.type === "ReturnStatement")?.argument;
}

function propertyOf(found: Found | undefined, key: string): ESTree.Node | undefined {
  const object = objectOf(found);
  const properties = object?.type === "ObjectExpression" ? object.properties : [];
  return properties.filter((one) => one.type === "Property").find((one) => nameOf(one.key) === key)
    ?.value;
}

export interface TableSource {
  file: string;
  /** The exported table, such as "MAIN_API". */
  name: string;
}

/** The type argument of `route(...).typed<...>()` for one route of a table. */
export function findRouteTypes(table: TableSource, feature: string, routeName: string) {
  const featureNode = propertyOf(findDeclaration(table.file, table.name), feature);
  const api = featureNode && findDeclaration(table.file, nameOf(featureNode));
  const call = propertyOf(api, routeName);
  const type = call?.type === "CallExpression" ? call.typeArguments?.params[0] : undefined;
  if (!api || !type) throw new Error(`${feature}.${routeName} is not a route(...).typed<...>()`);
  return { file: api.file, type };
}
