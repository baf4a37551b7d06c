import { createObservable, useObservable } from "../observable.ts";
import { getItem, setItem } from "../storage.ts";

/** With nothing stored, a narrow window starts with the sidebar collapsed. */
const NARROW_WINDOW_PX = 1000;

const collapsed = createObservable(
  getItem<boolean>("sidebarCollapsed", window.innerWidth < NARROW_WINDOW_PX),
);

function setCollapsed(isCollapsed: boolean): void {
  setItem("sidebarCollapsed", isCollapsed);
  collapsed.set(isCollapsed);
}

function toggleCollapse(): void {
  setCollapsed(!collapsed.get());
}

export function useSidebarCollapse() {
  return { isCollapsed: useObservable(collapsed), toggleCollapse, setCollapsed };
}
