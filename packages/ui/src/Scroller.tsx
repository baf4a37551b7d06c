import { type ComponentProps, useEffect, useImperativeHandle, useRef, useState } from "react";
import { cn } from "./cn.ts";

/** A scrolling box. It becomes a tab stop while it overflows, so the keyboard can scroll it. */
export function Scroller({ ref, className, ...rest }: ComponentProps<"div">) {
  const box = useRef<HTMLDivElement>(null);
  const [overflows, setOverflows] = useState(false);
  useImperativeHandle(ref, () => box.current as HTMLDivElement, []);

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const observer = new ResizeObserver(() =>
      setOverflows(
        element.scrollHeight > element.clientHeight || element.scrollWidth > element.clientWidth,
      ),
    );
    for (const watched of [element, ...element.children]) observer.observe(watched);
    return () => observer.disconnect();
  }, []);

  return (
    <div
      ref={box}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- WCAG 2.1.1 asks this of scrolling regions
      tabIndex={overflows ? 0 : undefined}
      className={cn("relative overflow-auto -outline-offset-2", className)}
      {...rest}
    />
  );
}
