import { useEffect, useRef } from "react";

/**
 * Give the ref to the page area, which needs a `tabIndex`. When the link that was followed has gone with
 * the old page, the new page takes the focus: the keyboard scrolls it, and screen readers announce it.
 */
export function usePageFocus(path: string) {
  const page = useRef<HTMLElement>(null);
  const shownPath = useRef(path);

  useEffect(() => {
    if (shownPath.current === path) return;
    shownPath.current = path;
    if (document.activeElement === document.body) page.current?.focus({ preventScroll: true });
  }, [path]);
  return page;
}
