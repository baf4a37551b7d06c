import { cn } from "./cn.ts";

export type ControlSize = "sm" | "md";
export type ButtonVariant = "primary" | "secondary" | "ghost" | "danger" | "link";

const BUTTON_VARIANTS = {
  primary: "bg-accent text-white shadow-card hover:bg-accent-hover",
  secondary:
    "border border-line-strong bg-surface text-ink shadow-card hover:bg-hover data-popup-open:bg-hover",
  ghost: "text-muted hover:bg-ink/7 hover:text-ink data-popup-open:bg-ink/7",
  danger: "bg-danger-solid text-white shadow-card hover:brightness-90",
  link: "h-auto min-h-6 px-0 text-accent-ink underline-offset-2 hover:underline",
} satisfies Record<ButtonVariant, string>;

/** For a router link that should look like a button. */
export function buttonClass(variant: ButtonVariant = "secondary", size: ControlSize = "md") {
  return cn(
    "relative inline-flex shrink-0 items-center justify-center gap-1.5 rounded-md text-sm font-semibold whitespace-nowrap transition-colors select-none disabled:pointer-events-none disabled:opacity-50 aria-busy:cursor-progress",
    size === "sm" ? "h-7 px-2.5 text-xs" : "h-9 px-3.5",
    BUTTON_VARIANTS[variant],
  );
}

/** The box of a text input, a select or a custom control. */
export function controlClass(size: ControlSize = "md") {
  return cn(
    "w-full min-w-0 rounded-md border border-control bg-surface text-left text-ink transition-colors placeholder:text-subtle hover:border-subtle",
    "focus-visible:border-focus focus-visible:outline-2 focus-visible:-outline-offset-1",
    "disabled:cursor-not-allowed disabled:border-line-strong disabled:bg-sunken disabled:text-subtle [&[readonly]]:border-line-strong [&[readonly]]:bg-sunken",
    "aria-invalid:border-danger aria-invalid:focus-visible:outline-danger",
    size === "sm" ? "h-7 px-2 text-sm" : "h-9 px-3 text-base",
  );
}

/** Popups stack above every dialog. */
export const POPUP_LAYER = "z-210000";

export const POPUP =
  "rounded-lg border bg-raised text-ink shadow-popup outline-none transition-opacity duration-100 data-ending-style:opacity-0 data-starting-style:opacity-0";

export const POPUP_ITEM =
  "flex min-h-8 cursor-pointer items-center gap-2 rounded-md px-2 py-1.5 text-sm outline-none select-none data-disabled:cursor-not-allowed data-disabled:opacity-50 data-highlighted:bg-hover";
