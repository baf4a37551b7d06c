import { CountBadge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { BrandMark } from "@quorvex/ui/Logo";
import { NavLink } from "react-router";
import { useAdmin } from "../../shared/state/hooks.ts";
import { BADGE_TITLES, menuFor } from "./menu.ts";
import { useBadgeCounts } from "./useBadgeCounts.ts";

const linkClass = ({ isActive }: { isActive: boolean }) =>
  cn(
    "flex h-8.5 items-center gap-3 rounded-md px-3 text-sm font-medium transition-colors",
    isActive ? "bg-accent text-white" : "text-muted hover:bg-hover hover:text-ink",
  );

export function Sidebar() {
  const entries = menuFor(useAdmin()?.role);
  const counts = useBadgeCounts();
  return (
    <aside className="dark flex w-56 shrink-0 flex-col border-r bg-canvas text-ink">
      <p className="flex h-14 shrink-0 items-center gap-2.5 px-5 text-lg font-bold tracking-tight">
        <BrandMark />
        Quorvex Admin
      </p>
      <nav aria-label="Main" className="min-h-0 flex-1 overflow-y-auto px-3 py-2">
        <ul className="space-y-0.5">
          {entries.map(({ path, label, icon: Icon, badge }) => (
            <li key={path}>
              <NavLink to={path} className={linkClass}>
                <Icon />
                <span className="flex-1 truncate">{label}</span>{" "}
                {badge && (
                  <span title={BADGE_TITLES[badge]} className="flex">
                    <CountBadge count={counts[badge]} tone="danger" />
                  </span>
                )}
              </NavLink>
            </li>
          ))}
        </ul>
      </nav>
    </aside>
  );
}
