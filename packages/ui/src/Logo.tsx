import { cn } from "./cn.ts";

/** The mark alone: a Q whose tail is a tick. */
export function BrandMark({ className }: { className?: string }) {
  return (
    <svg aria-hidden viewBox="0 0 32 32" fill="none" className={cn("size-7 shrink-0", className)}>
      <rect width="32" height="32" rx="8" className="fill-accent" />
      <g stroke="#fff" strokeWidth="3" strokeLinecap="round" strokeLinejoin="round">
        <path d="M22.4 14.4a7.25 7.25 0 1 0-8.4 8.2" />
        <path d="m15.5 18.5 4 5 6-5" />
      </g>
    </svg>
  );
}

export function Logo({ className }: { className?: string }) {
  return (
    <span
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- inline SVG and text, so that it follows the theme
      role="img"
      aria-label="Quorvex Logo"
      className={cn("inline-flex items-center gap-[0.55em] text-lg text-ink", className)}
    >
      <BrandMark className="size-[1.75em]" />
      <span className="font-bold tracking-tight">Quorvex</span>
    </span>
  );
}
