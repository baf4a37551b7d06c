/*
 * Draws the bar above a previewed form: its title with a mock-data badge, one link for each entry
 * passed in, and a print button. It holds no state; the caller decides through `active` which link
 * is marked as the current page.
 */
import { PrintButton } from "../document/PrintButton.tsx";

/**
 * Shared by the links and the print button, which add only their colours and so keep one size.
 */
const BUTTON = "inline-flex h-7 items-center gap-1.5 rounded-md px-2 text-xs font-semibold";

interface PreviewToolbarProps {
  title: string;
  /**
   * `href` is also the React key, so two entries must not share one.
   */
  links: { href: string; label: string; active: boolean }[];
}

export function PreviewToolbar({ title, links }: PreviewToolbarProps) {
  return (
    <div className="no-print mx-auto mb-2 flex max-w-[210mm] flex-wrap items-center justify-between gap-2">
      <div className="flex items-center gap-2">
        <h1 className="text-sm font-bold">{title}</h1>
        <span className="rounded-sm bg-warning-soft px-1.5 text-[10px] font-bold text-warning">
          MOCK DATA
        </span>
      </div>
      <nav className="flex flex-wrap gap-1">
        {links.map(({ href, label, active }) => (
          <a
            key={href}
            href={href}
            aria-current={active ? "page" : undefined}
            className={`${BUTTON} ${active ? "bg-[#0a7d6e] text-white" : "bg-white"}`}
          >
            {label}
          </a>
        ))}
        <PrintButton label="Print / Save as PDF" className={`${BUTTON} bg-ink text-white`} />
      </nav>
    </div>
  );
}
