"use client";

import { Printer } from "lucide-react";

/**
 * `window.print` exists only in the browser, so it is called on click, never while rendering.
 */
export function PrintButton({ label, className }: { label: string; className: string }) {
  return (
    <button type="button" className={className} onClick={() => window.print()}>
      <Printer />
      {label}
    </button>
  );
}
