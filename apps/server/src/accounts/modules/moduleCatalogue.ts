/** The built-in modules. Their texts are fallbacks for clients that have none of their own. */
import { Modules, type WorkModule } from "../../records/accounts/modules.ts";

/**
 * Visibility and the default for new users are left out, so the catalogue never sets them. The
 * tests find a freshly seeded module visible and not active by default.
 */
type BuiltIn = Pick<
  WorkModule,
  | "key"
  | "name"
  | "description"
  | "features"
  | "route"
  | "sidebarOrder"
  | "icon"
  | "color"
  | "textColor"
  | "bgColor"
>;

/**
 * `key` is a module's identity for the seed: renaming one here would insert a second row and leave
 * the old one in place. `sidebarOrder` goes up in tens, so a module with 25 would sort between
 * Tasks and Documents without renumbering; `visibleModules` sorts by it first and by name on a
 * tie.
 */
export const BUILT_IN_MODULES: readonly BuiltIn[] = [
  {
    key: "note",
    name: "Notes",
    description: "Create and manage quick notes",
    features: ["Notes for yourself or a client company and employee", "Reminders", "Search"],
    route: "/notes",
    sidebarOrder: 10,
    icon: "sticky-note",
    color: "from-amber-400 to-yellow-500",
    textColor: "text-amber-500",
    bgColor: "bg-amber-50",
  },
  {
    key: "task",
    name: "Tasks",
    description: "Plan and track work",
    features: [
      "Create and assign tasks",
      "Due dates and priorities",
      "Comments that tag team members",
    ],
    route: "/tasks",
    sidebarOrder: 20,
    icon: "tasks",
    color: "from-emerald-400 to-emerald-600",
    textColor: "text-emerald-500",
    bgColor: "bg-emerald-50",
  },
  {
    key: "document",
    name: "Documents",
    description: "Create, share and send documents",
    features: [
      "Document editor with templates",
      "Shared Library",
      "Share with your team or send a link",
    ],
    route: "/documents",
    sidebarOrder: 30,
    icon: "file-word",
    color: "from-blue-500 to-indigo-500",
    textColor: "text-blue-500",
    bgColor: "bg-blue-50",
  },
  {
    key: "calendar",
    name: "Calendar",
    description: "Keep track of events and meetings",
    features: ["Month, week and day views", "Events for a client company", "Notes on an event"],
    route: "/calendar",
    sidebarOrder: 40,
    icon: "calendar",
    color: "from-cyan-400 via-gray-600 to-gray-900",
    textColor: "text-cyan-500",
    bgColor: "bg-cyan-50",
  },
  {
    key: "files",
    name: "Files",
    description: "Store and share company and employee files",
    features: [
      "Pool, Documents and Payslips",
      "Company and employee folders",
      "Sharing and storage quota",
    ],
    route: "/files",
    sidebarOrder: 50,
    icon: "folder",
    color: "from-violet-500 to-purple-500",
    textColor: "text-violet-500",
    bgColor: "bg-violet-50",
  },
];

/**
 * Only the wording. Route, order and colours are not part of the fallback texts.
 */
export type ModuleText = Pick<WorkModule, "name" | "description" | "features">;

/** The English texts, by module key. */
export const MODULE_TEXT: Readonly<Record<string, ModuleText>> = Object.fromEntries(
  BUILT_IN_MODULES.map(({ key, name, description, features }) => [
    key,
    { name, description, features },
  ]),
);

/** Adds the built-in modules that are missing; what operators have changed stays as it is. */
export async function seedModules(): Promise<void> {
  // Each upsert looks for its key. If a row exists, `$setOnInsert` writes none of these fields, so
  // running the seed again is harmless, but texts edited here don't reach rows that are already
  // stored. If "files" was deleted and "note" renamed, a second run inserts "files" and keeps the
  // new name of "note". The inserted row gets a new id, so preferences that point to the deleted
  // row don't carry over to it.
  await Modules.bulkWrite(
    BUILT_IN_MODULES.map((module) => ({
      updateOne: {
        filter: { key: module.key },
        update: { $setOnInsert: module },
        upsert: true,
      },
    })),
  );
}
