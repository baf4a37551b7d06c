import type { ReactNode } from "react";
import { CARDS } from "./cards.ts";
import { PreviewToolbar } from "./PreviewToolbar.tsx";

interface PreviewProps {
  path: (typeof CARDS)[number]["href"];
  title: string;
  children: ReactNode;
}

/** One form at its true size. It is always light, and a narrow screen scrolls the form's box. */
export function Preview({ path, title, children }: PreviewProps) {
  const links = CARDS.map(({ href, title: label }) => ({ href, label, active: href === path }));
  return (
    <main lang="en" className="light min-h-dvh bg-[#e5e7eb] px-3 pt-5 pb-12 text-ink">
      <PreviewToolbar title={title} links={links} />
      <div className="mx-auto max-w-[210mm] overflow-x-auto bg-white shadow-popup">{children}</div>
    </main>
  );
}
