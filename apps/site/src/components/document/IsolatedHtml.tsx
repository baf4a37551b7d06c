import { useLayoutEffect, useRef } from "react";

/** The least that utility classes rely on. Headings, lists and tables keep the browser's own look. */
const BASE_CSS =
  "@layer base{*,::before,::after{box-sizing:border-box}p{margin:0}table{border-collapse:collapse}img{max-width:100%}}";

/**
 * Shows sanitised HTML in a shadow root, so that the site's styles don't reach the document and the
 * document's styles don't reach the site.
 */
export function IsolatedHtml({ cleanHtml, css }: { cleanHtml: string; css: string }) {
  const host = useRef<HTMLDivElement>(null);
  const markup = `<style>${BASE_CSS}${css}</style>${cleanHtml}`;

  // The parser makes the shadow root of a server-rendered page. After a client-side navigation, this does.
  useLayoutEffect(() => {
    if (!host.current) return;
    const root = host.current.shadowRoot ?? host.current.attachShadow({ mode: "open" });
    root.innerHTML = markup;
  }, [markup]);

  return (
    <div
      ref={host}
      suppressHydrationWarning
      dangerouslySetInnerHTML={{ __html: `<template shadowrootmode="open">${markup}</template>` }}
    />
  );
}
