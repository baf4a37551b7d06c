/*
 * Renders the switched-on modules as a row or column of icon links with hover labels. It takes the
 * list from useMyModules, so a module switched on or off in the store appears or disappears here
 * without a reload. In compact form the heading is dropped and the tiles stack in one column.
 */
import { cn } from "@quorvex/ui/cn.ts";
import { HoverLabel } from "@quorvex/ui/HoverLabel";
import { NavLink } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { moduleStyle } from "./moduleStyle.ts";
import { moduleText } from "./moduleText.ts";
import { texts } from "./texts.ts";
import { useMyModules } from "./useMyModules.ts";

/** The sidebar's links to the modules that are switched on. */
export function ModuleTiles({ label, compact }: { label: string; compact: boolean }) {
  const t = useT(texts);
  // Entries are undefined until the list has loaded. That case and a list with everything off both
  // end as an empty array, and the next line then leaves out the heading too.
  const active = useMyModules().entries?.filter(({ isActive }) => isActive) ?? [];
  if (active.length === 0) return null;

  return (
    <div>
      {!compact && (
        <p className="mb-2 px-3 text-xs font-medium text-subtle [@media(height<700px)]:hidden">
          {label}
        </p>
      )}
      <ul
        aria-label={label}
        className={cn("flex gap-1.5", compact ? "flex-col items-center" : "flex-wrap pl-3")}
      >
        {active.map(({ module }) => {
          const { name } = moduleText(module, t);
          const { Icon, tile } = moduleStyle(module.key);
          // The tile shows just an icon, so the name is given to the link as its accessible label
          // as well as to the hover label.
          return (
            <li key={module._id}>
              <HoverLabel label={name} side={compact ? "right" : "bottom"}>
                <NavLink
                  to={module.route}
                  aria-label={name}
                  className={cn(
                    "grid size-8.5 place-items-center rounded-lg ring-current brightness-125 transition-shadow hover:ring-1 aria-[current]:ring-2",
                    tile,
                  )}
                >
                  <Icon />
                </NavLink>
              </HoverLabel>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
