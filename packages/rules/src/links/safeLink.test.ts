import { expect, test } from "vitest";
import { safeImage, safeLink } from "./safeLink.ts";

test.each([
  [" /payroll?tab=1#top ", "/payroll?tab=1#top", null],
  ["HTTPS://Example.com", "https://example.com/", "https://example.com/"],
  ["//example.com", null, null],
  ["/\\example.com", null, null],
  ["http://example.com", null, null],
  ["javascript:alert(1)", null, null],
  ["https://user@example.com", null, null],
  ['https://example.com/"onload=', null, null],
  [`https://example.com/${"a".repeat(500)}`, null, null],
  [7, null, null],
])("%s is the link %s and the image %s", (text, link, image) => {
  expect([safeLink(text), safeImage(text)]).toEqual([link, image]);
});
