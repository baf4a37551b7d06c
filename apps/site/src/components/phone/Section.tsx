import type { ReactNode } from "react";
import { supportEmail } from "../../lib/mobileApp.ts";

interface SectionProps {
  title: string;
  heading?: "h2" | "h3";
  isFramed?: boolean;
  children: ReactNode;
}

export function Section({
  title,
  heading: Heading = "h2",
  isFramed = true,
  children,
}: SectionProps) {
  return (
    <section className={isFramed ? "rounded-lg border p-4" : "mt-2"}>
      <Heading className="font-semibold">{title}</Heading>
      <div className="mt-1 leading-relaxed text-muted">{children}</div>
    </section>
  );
}

/** Puts the support address where `{email}` stands, or after a text without it. */
export function WithSupportLink({ text }: { text: string }) {
  const [before, after] = text.split("{email}");
  const address = supportEmail();
  return (
    <>
      {before}
      <a href={`mailto:${address}`} className="link wrap-anywhere">
        {address}
      </a>
      {after}
    </>
  );
}
