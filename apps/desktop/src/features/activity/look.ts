/** The icon and colour of each kind of activity. */
import type { AuditCategory } from "@quorvex/contracts/auditLog";
import {
  Banknote,
  Building2,
  Calendar,
  FileText,
  FileUp,
  Gift,
  Info,
  ListChecks,
  LogIn,
  type LucideIcon,
  Mail,
  MailOpen,
  PiggyBank,
  Puzzle,
  Send,
  Settings,
  StickyNote,
  UserPlus,
  Users,
} from "lucide-react";

/**
 * Each theme needs the same four keys, because `Theme` is derived from one of them and `themeOf`
 * returns any.
 */
const THEMES = {
  emerald: {
    panel: "bg-hue-green/6",
    chip: "bg-hue-green/15",
    arrow: "text-muted",
    line: "bg-hue-green",
  },
  blue: {
    panel: "bg-hue-blue/6",
    chip: "bg-hue-blue/15",
    arrow: "text-muted",
    line: "bg-hue-blue",
  },
  purple: {
    panel: "bg-hue-purple/6",
    chip: "bg-hue-purple/15",
    arrow: "text-muted",
    line: "bg-hue-purple",
  },
  rose: {
    panel: "bg-hue-pink/6",
    chip: "bg-hue-pink/15",
    arrow: "text-muted",
    line: "bg-hue-pink",
  },
  slate: {
    panel: "bg-hue-gray/6",
    chip: "bg-hue-gray/15",
    arrow: "text-muted",
    line: "bg-hue-gray",
  },
};

export type Theme = (typeof THEMES)["slate"];
type Look = readonly [family: keyof typeof THEMES, icon: LucideIcon];

/**
 * `satisfies` makes a category without a look a compile error, and still lets
 * `CATEGORY_LOOK.Other` be known to exist for the fallback in `lookOf`.
 */
const CATEGORY_LOOK = {
  Payroll: ["emerald", Banknote],
  FPS: ["emerald", Send],
  Company: ["blue", Building2],
  Team: ["blue", Users],
  Modules: ["blue", Puzzle],
  Settings: ["blue", Settings],
  Tasks: ["blue", ListChecks],
  Calendar: ["blue", Calendar],
  Employee: ["purple", UserPlus],
  Benefits: ["purple", Gift],
  Pension: ["purple", PiggyBank],
  Files: ["rose", FileUp],
  Documents: ["rose", FileText],
  Emails: ["rose", Mail],
  EmailTemplates: ["rose", MailOpen],
  Notes: ["rose", StickyNote],
  Auth: ["slate", LogIn],
  Other: ["slate", Info],
} satisfies Record<AuditCategory, Look>;

/**
 * Keyed by the part of an action before its first dot. Several modules may share a category, as
 * "fps" and "eps" do. `Partial` makes a lookup possibly undefined, so `getMeta` has to supply
 * "Other".
 */
const CATEGORY_OF_MODULE: Partial<Record<string, AuditCategory>> = {
  auth: "Auth",
  benefit: "Benefits",
  company: "Company",
  document: "Documents",
  email: "Emails",
  employee: "Employee",
  eps: "FPS",
  event: "Calendar",
  file: "Files",
  folder: "Documents",
  fps: "FPS",
  module: "Modules",
  note: "Notes",
  payroll: "Payroll",
  pension: "Pension",
  settings: "Settings",
  task: "Tasks",
  team: "Team",
};

export function lookOf(category: string): Look {
  // Widened so that any string can be looked up; a category not in the table yields undefined and
  // takes the look of "Other".
  const looks: Partial<Record<string, Look>> = CATEGORY_LOOK;
  return looks[category] ?? CATEGORY_LOOK.Other;
}

export function themeOf(category: string): Theme {
  return THEMES[lookOf(category)[0]];
}

/** The look of an action in the timeline: its module's, or red for a removal or an upload. */
export function getMeta(action: string): { icon: LucideIcon; color: string; badgeClass: string } {
  // "fps.accepted" gives "fps", then "FPS", then the emerald theme with the `Send` icon.
  const [family, icon] = lookOf(CATEGORY_OF_MODULE[action.split(".")[0] ?? ""] ?? "Other");
  // Matches only the end of the action, and returns before the upload test. The icon stays that of
  // the module; colour and badge turn red.
  if (/\.(?:deleted|removed|revoked)$/u.test(action)) {
    return {
      icon,
      color: "bg-hue-red",
      badgeClass: "bg-danger-soft text-danger shadow-card ring-2 ring-danger/30",
    };
  }
  // Covers "file.uploaded" as well as "file.upload.failed". An upload changes the line's colour
  // alone and keeps the theme's chip as its badge.
  const isUpload = /\.(?:uploaded|upload\.(?:initiated|failed))$/u.test(action);
  const { line, chip } = THEMES[family];
  return { icon, color: isUpload ? "bg-hue-red/50" : line, badgeClass: chip };
}
