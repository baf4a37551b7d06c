import type { Node } from "@tiptap/pm/model";
import { Plugin, type Transaction } from "@tiptap/pm/state";
import { Extension } from "@tiptap/react";

function spreadMarks(block: Node, start: number, change: Transaction): void {
  // One character for each line break keeps the text's offsets equal to the document's.
  const text = block.textBetween(0, block.content.size, undefined, "\n");
  for (const { 0: placeholder, index } of text.matchAll(/\{\{\w+\}\}/gu)) {
    const end = index + placeholder.length;
    block.nodesBetween(index, end, ({ marks }) => {
      for (const mark of marks) change.addMark(start + index, start + end, mark);
    });
  }
}

/** Formatting a part of `{{name}}` formats all of it: a tag inside the braces would stop it being filled in. */
export const WholePlaceholders = Extension.create({
  name: "wholePlaceholders",
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, _, { doc, tr: change }) {
        if (!transactions.some(({ docChanged }) => docChanged)) return null;
        doc.descendants((node, position) => {
          if (node.isTextblock) spreadMarks(node, position + 1, change);
        });
        return change.docChanged ? change : null;
      },
    }),
  ],
});
