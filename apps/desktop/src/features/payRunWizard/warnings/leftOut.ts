import { issueText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import type { Warnings } from "./warning.ts";

export const leftOutWarnings = {
  // The preview of the file has named it before step 2.
  leftOut: {
    steps: ["review"],
    textOf: ({ row }, t) =>
      row.leftOut?.map((issue) => `${issueText(importTexts[t.language], issue)}.`) ?? null,
  },
} satisfies Warnings;
