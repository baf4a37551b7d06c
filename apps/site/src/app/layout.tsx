import type { Metadata, Viewport } from "next";
import type { ReactNode } from "react";
import { ThemeInitScript } from "../components/theme/ThemeInitScript.tsx";
import "./globals.css";

export const metadata: Metadata = {
  title: { default: "Quorvex Document Viewer", template: "%s | Quorvex" },
  description: "Public read-only document viewer for Quorvex shared links.",
};

export const viewport: Viewport = { width: "device-width", initialScale: 1, maximumScale: 5 };

/** The root's language is fixed so that pages can be static. Each page sets the true one on its content. */
export default function RootLayout({ children }: { children: ReactNode }) {
  return (
    <html lang="tr" suppressHydrationWarning>
      <head>
        <ThemeInitScript />
      </head>
      <body>{children}</body>
    </html>
  );
}
