/*
 * Builds the navigation column: work entries, module tiles and help entries, with presence,
 * storage and the account menu below. Entries come from `menu.ts`, pass through `canAccessMenu`
 * for the user's type and are drawn by `MenuLink` with a count looked up by path. One collapse
 * state decides the width and is handed down as `compact`, while `MenuLink` reads it from the hook
 * itself.
 */
import { CountBadge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { HoverLabel } from "@quorvex/ui/HoverLabel";
import { BrandMark, Logo } from "@quorvex/ui/Logo";
import { Progress } from "@quorvex/ui/Progress";
import { PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { Link, useLocation } from "react-router";
import { ModuleTiles } from "../../features/modules/ModuleTiles.tsx";
import { NotificationBell } from "../../features/notifications/NotificationBell.tsx";
import { PresenceBadge } from "../../features/presence/PresenceBadge.tsx";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useStorageFigure } from "../../shared/hooks/useStorageFigure.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { canAccessMenu } from "../../shared/navigation/access.ts";
import { useSidebarCollapse } from "../../shared/navigation/useSidebarCollapse.ts";
import { useOpenRequestCount, useTransferActionCount } from "../../shared/realtime/counters.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { texts } from "../texts.ts";
import { HELP_MENU, isActive, type MenuEntry, WORK_MENU } from "./menu.ts";
import { ProfileMenu } from "./ProfileMenu.tsx";

/**
 * Inclusive: at 90 the bar turns to the danger tone, at 89 it is still informative.
 */
const NEARLY_FULL_PERCENT = 90;

export function Sidebar() {
  const t = useT(texts);
  // Undefined when there is no user; the access checks below are given that as it is.
  const userType = useUser()?.type;
  const { isCollapsed, toggleCollapse } = useSidebarCollapse();
  // The keys must equal the `path` of a menu entry, or the count never reaches its link. Both
  // hooks run on every render, as React requires, even if the entry is hidden. That is why access
  // to transfers is passed as an argument instead of deciding whether the hook is called.
  const counts: Partial<Record<string, number>> = {
    "/requests": useOpenRequestCount(),
    "/transfers": useTransferActionCount(canAccessMenu(userType, "transfers")),
  };
  // Entries are filtered before they are drawn, so a refused one leaves no gap. A path without a
  // counter gets 0.
  const links = (entries: MenuEntry[]) =>
    entries
      .filter(({ menuKey }) => canAccessMenu(userType, menuKey))
      .map((entry) => <MenuLink key={entry.path} entry={entry} count={counts[entry.path] ?? 0} />);

  // The navigation takes the height that is left and scrolls by itself, so the account block stays
  // in view in a low window. `mt-auto` pushes the help entries to the bottom while there is room
  // to spare.
  return (
    <aside
      className={cn(
        "dark flex shrink-0 flex-col overflow-x-clip text-ink transition-[width] duration-300",
        isCollapsed ? "w-[68px]" : "w-[240px]",
      )}
    >
      <div
        className={cn("flex items-center pb-2", isCollapsed ? "flex-col gap-2 pt-1" : "pr-2 pl-5")}
      >
        {isCollapsed ? <BrandMark /> : <Logo className="mr-auto" />}
        <NotificationBell />
        <IconButton
          label={t(isCollapsed ? "sidebar.expand" : "sidebar.collapse")}
          icon={isCollapsed ? PanelLeftOpen : PanelLeftClose}
          onClick={toggleCollapse}
          className={cn(isCollapsed && "-mt-2")}
        />
      </div>
      <nav
        aria-label={t("sidebar.main")}
        className="flex min-h-0 flex-1 flex-col gap-3 overflow-x-hidden overflow-y-auto px-3 py-1"
      >
        <ul className="space-y-0.5">{links(WORK_MENU)}</ul>
        <ModuleTiles label={t("sidebar.myModules")} compact={isCollapsed} />
        <ul className="mt-auto space-y-0.5">{links(HELP_MENU)}</ul>
      </nav>
      <div className="mx-3 mt-2 flex flex-col gap-3 border-t pt-3 pb-2">
        <PresenceBadge compact={isCollapsed} />
        <StorageUse compact={isCollapsed} />
        <ProfileMenu compact={isCollapsed} />
      </div>
    </aside>
  );
}

function MenuLink({ entry, count }: { entry: MenuEntry; count: number }) {
  const t = useT(texts);
  const { isCollapsed } = useSidebarCollapse();
  // Follows the address, so the mark is right after a link elsewhere or the back button too.
  const active = isActive(entry, useLocation().pathname);
  // `entry.title` is typed as a key of the English navigation texts, so a misspelt title fails to
  // compile.
  const title = t(`navigation.${entry.title}`);

  // When collapsed, the title stays in the link for screen readers, the hover label shows it to
  // the eye, and the count moves to the icon's corner. The explicit space keeps title and count
  // apart in the link's name: "Requests 3", not "Requests3".
  return (
    <li>
      <HoverLabel label={title} side="right" disabled={!isCollapsed}>
        <Link
          to={entry.path}
          aria-current={active ? "page" : undefined}
          className={cn(
            "relative flex h-8.5 items-center [@media(height<700px)]:h-7 gap-3 rounded-md text-sm font-medium whitespace-nowrap transition-colors",
            isCollapsed ? "justify-center" : "px-3",
            active ? "bg-accent text-white" : "text-muted hover:bg-white/6 hover:text-ink",
          )}
        >
          <entry.icon />
          <span className={isCollapsed ? "sr-only" : "flex-1 truncate"}>{title}</span>{" "}
          <CountBadge
            count={count}
            className={cn(
              isCollapsed && "absolute -top-0.5 right-0",
              active && "bg-accent-hover ring-1 ring-white/40",
            )}
          />
        </Link>
      </HoverLabel>
    </li>
  );
}

function StorageUse({ compact }: { compact: boolean }) {
  const t = useT(texts);
  const figure = useStorageFigure();
  // Without a figure the bar is left out, rather than shown as empty storage.
  if (!figure) return null;
  // The names `used` and `total` fill the placeholders of the text, so they have to match it.
  const sizes = {
    used: formatFileSize(figure.usedBytes),
    total: formatFileSize(figure.totalBytes),
  };
  // The label is passed even when compact and only hidden, so the bar can still be named.
  return (
    <Progress
      label={t("sidebar.storage")}
      hideLabel={compact}
      detail={t("sidebar.storageUsed", sizes)}
      value={figure.percent}
      tone={figure.percent >= NEARLY_FULL_PERCENT ? "danger" : "info"}
      className={cn("text-muted", compact ? "px-1.5" : "px-3")}
    />
  );
}
