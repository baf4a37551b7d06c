/*
 * Maps a module's key to its icon and tile colours, for the cards and the sidebar alike.
 */
import {
  Blocks,
  CalendarDays,
  FileText,
  FolderOpen,
  ListChecks,
  type LucideIcon,
  StickyNote,
} from "lucide-react";

interface ModuleStyle {
  Icon: LucideIcon;
  /** Classes for the icon's tile. */
  tile: string;
}

const STYLES = new Map<string, ModuleStyle>([
  ["note", { Icon: StickyNote, tile: "bg-hue-yellow/15 text-hue-yellow" }],
  ["task", { Icon: ListChecks, tile: "bg-hue-green/15 text-hue-green" }],
  ["document", { Icon: FileText, tile: "bg-hue-blue/15 text-hue-blue" }],
  ["calendar", { Icon: CalendarDays, tile: "bg-hue-cyan/15 text-hue-cyan" }],
  ["files", { Icon: FolderOpen, tile: "bg-hue-purple/15 text-hue-purple" }],
]);

export function moduleStyle(key: string): ModuleStyle {
  // A key without an entry gets a neutral icon and tile, so callers can destructure the result
  // without a check.
  return STYLES.get(key) ?? { Icon: Blocks, tile: "bg-hover text-muted" };
}
