/*
 * Puts sample load requests through four guards and compares the names of those that let each one
 * pass with the names the row expects.
 */
import { expect, test } from "vitest";
import { allowInlineDoc, allowLocalFile, makeHostDocGuard } from "./webviewGuard";

/**
 * The key order matters: passing names are joined in this order, so a row below has to list them
 * the same way.
 */
const GUARDS = {
  local: allowLocalFile,
  inline: allowInlineDoc,
  host: makeHostDocGuard("docs.example"),
  noHost: makeHostDocGuard(""),
};

test.each([
  [{ url: "about:blank" }, "local inline host noHost"],
  [{ url: "data:text/html,x" }, "local inline host noHost"],
  [{ url: "about:srcdoc" }, "inline host noHost"],
  [{}, "inline host noHost"],
  [{ url: "file:///cache/a.pdf" }, "local"],
  [{ url: "https://docs.example/a.css" }, "host"],
  [{ url: "https://docs.example/a", navigationType: "click" }, ""],
  [{ url: "https://docs.example:8443/" }, ""],
  [{ url: "https://docs.example.evil.example/?file:" }, ""],
  [{ url: "no address" }, ""],
])("%j passes: %s", (request, passes) => {
  const passed = Object.entries(GUARDS).filter(([, guard]) => guard(request));
  expect(passed.map(([name]) => name).join(" ")).toBe(passes);
});
