import { Badge } from "@quorvex/ui/Badge";
import type { Values } from "./newsForm.ts";

/** The dashboard's news card with this one item. It draws the plain text only. */
export function Preview({ title, category, body, link }: Values) {
  return (
    <div className="rounded-lg border bg-sunken text-sm">
      <div className="flex items-center justify-between border-b px-4 py-2.5">
        <p className="font-semibold">HMRC News</p>
        <Badge tone="info">View All</Badge>
      </div>
      <div className="flex flex-col gap-1 px-4 py-3 wrap-break-word">
        <Badge>{category}</Badge>
        <p className="font-semibold">{title}</p>
        {body.trim() && <p className="whitespace-pre-line text-muted">{body.trim()}</p>}
        <p className="flex justify-between text-xs text-muted">
          just now
          {link.trim() && <span className="font-medium text-accent-ink">Details →</span>}
        </p>
      </div>
    </div>
  );
}
