/*
 * Draws the tab bar for the current path and role, and nothing on a screen that is no tab's root.
 */
import { usePathname } from "expo-router";
import { useSyncExternalStore } from "react";
import { TabBar } from "../../components/TabBar";
import { useEmployment } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { resetTo } from "../../lib/navigation";
import { onActiveChange, peekRole } from "../../session/role";
import { activeTabFor, roleFor, type Tab, tabsFor } from "./tabs";

export function AppTabBar() {
  const t = useT();
  const pathname = usePathname();
  const { former } = useEmployment();
  // An area in the path wins over the stored role. The subscription redraws the bar when that role
  // changes without a new path.
  const role = roleFor(pathname, useSyncExternalStore(onActiveChange, peekRole));
  const active = activeTabFor(pathname, role, former);
  if (!active) return null;
  const tabs = tabsFor(role, former);

  function open(key: Tab["key"]): void {
    const tab = tabs.find((one) => one.key === key);
    // Pressing the active tab does nothing, so its screen isn't reset.
    if (tab && key !== active) resetTo(tab.path);
  }

  return (
    <TabBar
      tabs={tabs.map((tab) => ({ ...tab, label: t(tab.label) }))}
      active={active}
      onPress={open}
    />
  );
}
