/*
 * Turns the recorded pushes into one self-contained HTML page, with a table row for each push,
 * whose values are escaped because they come from the sender.
 */
import type { Push } from "./providers.ts";

/**
 * "<" becomes "&#60;", for example.
 */
const escaped = (text: string): string =>
  text.replaceAll(/[&<>"]/gu, (sign) => `&#${sign.codePointAt(0)};`);

function rowOf({ at, provider, token, title, body, data }: Push): string {
  const cells = [at, provider, token.slice(0, 24), title, body, JSON.stringify(data)];
  return `<tr>${cells.map((cell) => `<td>${escaped(cell)}</td>`).join("")}</tr>`;
}

/** Lists the pushes, newest first. */
export function pageOf(pushes: readonly Push[]): string {
  const head = ["Time", "Provider", "Device", "Title", "Text", "Data"]
    .map((name) => `<th>${name}</th>`)
    .join("");
  // The page reloads itself every five seconds. `toReversed` makes a copy, as the list passed in
  // must stay oldest first.
  return `<!doctype html><html lang="en"><meta charset="utf-8"><meta http-equiv="refresh" content="5"><title>Pushes</title>
<style>body{font:14px system-ui;margin:2rem}td,th{padding:.4rem .8rem;text-align:left;border-bottom:1px solid #ddd}td:last-child{overflow-wrap:anywhere;color:#666}</style>
<h1>Pushes</h1>${pushes.length === 0 ? "<p>Nothing has arrived yet.</p>" : `<table><tr>${head}</tr>${pushes.toReversed().map(rowOf).join("")}</table>`}</html>`;
}
