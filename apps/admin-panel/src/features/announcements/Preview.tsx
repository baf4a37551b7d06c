/*
 * Draws an announcement from the form's current values, without sending or storing anything.
 * Urgent takes an early return with a danger banner, while the other levels share a small panel in
 * which only the dot's tone and the label differ.
 */
import { Dot } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { Megaphone } from "lucide-react";
import { LEVELS, type Values } from "./announcementForm.ts";

/** How the desktop shows an announcement. The buttons are only drawn. */
export function Preview({ title, body, level, link }: Values) {
  // A body of nothing but spaces trims to an empty string, which React draws as nothing, so no
  // empty paragraph takes up room. Line breaks inside the text are kept by whitespace-pre-line.
  const text = body.trim() && <p className="whitespace-pre-line">{body.trim()}</p>;

  if (level === "urgent") {
    // The Open button is drawn only when the link has more than spaces in it, the same test
    // requestOf uses to decide whether to send a link.
    return (
      <Banner
        tone="danger"
        icon={Megaphone}
        title={
          <>
            <span className="block text-danger">Urgent announcement</span>
            {title}
          </>
        }
        actions={
          <>
            {link.trim() && <span className={buttonClass("secondary", "sm")}>Open</span>}
            <span className={buttonClass("secondary", "sm")}>I&apos;ve read it</span>
          </>
        }
      >
        {text}
      </Banner>
    );
  }
  return (
    <div className="rounded-lg border bg-sunken text-sm">
      <p className="border-b px-4 py-2.5 font-semibold">Announcements</p>
      <div className="flex gap-2.5 px-4 py-3">
        <Dot tone={level === "important" ? "warning" : "info"} className="mt-1.5" />
        <div className="flex min-w-0 flex-col gap-1 wrap-break-word text-muted">
          <p className="font-bold text-ink">{title}</p>
          {text}
          <p className="text-xs">{LEVELS[level].label} · now</p>
        </div>
      </div>
    </div>
  );
}
