import { FileText } from "lucide-react";
import type { Metadata } from "next";
import { CardPage } from "../../components/CardPage.tsx";
import { CARDS } from "../../components/preview/cards.ts";
import { NO_ROBOTS } from "../../lib/metadata.ts";

export const metadata: Metadata = { title: "Form previews", robots: NO_ROBOTS };

export default function PreviewIndexPage() {
  return (
    <CardPage
      locale="en"
      icon={FileText}
      title="Form previews"
      description="The substitute P45 and P60 with made-up data, for checking the layout and printing a sample."
      isWide
    >
      <div className="grid gap-3 sm:grid-cols-2">
        {CARDS.map(({ href, title, subtitle, description }) => (
          <a
            key={href}
            href={href}
            className="rounded-lg border p-4 hover:border-accent hover:bg-sunken"
          >
            <h2 className="text-lg font-semibold text-accent-ink">{title}</h2>
            <p className="font-medium">{subtitle}</p>
            <p className="mt-2 text-sm text-muted">{description}</p>
          </a>
        ))}
      </div>
    </CardPage>
  );
}
