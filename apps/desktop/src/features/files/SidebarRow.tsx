/*
 * Draws one row of the side panel as a button that opens it, with an optional count and menu, and
 * makes the whole row a drop target for files. `SidebarNote` is the plain text shown where there
 * are no rows.
 */
import { cn } from "@quorvex/ui/cn.ts";
import type { ReactNode } from "react";
import { useFileDropTarget } from "../companyFiles/fileDrag.ts";

type Props = {
  name: string;
  icon: ReactNode;
  /**
   * Left out or 0, no number is shown.
   */
  count?: number;
  isActive: boolean;
  /**
   * Undefined leaves `aria-expanded` out, so a row that can't unfold isn't announced as collapsed.
   */
  isExpanded?: boolean;
  onClick: () => void;
  onDropFile?: (fileId: string) => unknown;
  /**
   * Rendered beside the row's button, since HTML doesn't allow one button inside another.
   */
  menu?: ReactNode;
};

/** A folder, a company or an employee in the page's side panel. */
export function SidebarRow({ name, icon, count = 0, isActive, onDropFile, ...props }: Props) {
  const drop = useFileDropTarget(onDropFile);
  return (
    <div
      {...drop.handlers}
      className={cn(
        "flex h-9 items-center rounded-md pr-1",
        isActive ? "bg-accent-soft font-medium text-accent-ink" : "hover:bg-hover",
        drop.isOver && "bg-accent-soft outline-2 -outline-offset-2 outline-accent",
      )}
    >
      <button
        type="button"
        title={name}
        aria-current={isActive || undefined}
        aria-expanded={props.isExpanded}
        onClick={props.onClick}
        className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-md px-2 text-left text-sm -outline-offset-2"
      >
        {icon}
        <span className="flex-1 truncate">{name}</span>
        {count > 0 && <span className="text-xs text-muted tabular-nums">{count}</span>}
      </button>
      {props.menu}
    </div>
  );
}

export function SidebarNote({ children }: { children: string }) {
  return <p className="p-2 text-sm text-muted">{children}</p>;
}
