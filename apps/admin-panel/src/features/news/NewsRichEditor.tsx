/** The rich text of a news item. It offers only what the main API's sanitiser keeps. */
import { MAIL } from "@quorvex/rules/html/profiles";
import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import type { ControlProps } from "@quorvex/ui/Field";
import { type ChainedCommands, EditorContent, useEditor } from "@tiptap/react";
import { StarterKit } from "@tiptap/starter-kit";
import {
  Bold,
  Heading2,
  Italic,
  Link,
  List,
  ListOrdered,
  type LucideIcon,
  Quote,
  Strikethrough,
  Underline,
} from "lucide-react";
import { usePrompt } from "../../shared/components/usePrompt.tsx";

const EXTENSIONS = [
  StarterKit.configure({
    heading: { levels: [2, 3] },
    codeBlock: false,
    // Otherwise a text that ends in a list or a heading is saved with an empty paragraph after it.
    trailingNode: false,
    link: {
      openOnClick: false,
      defaultProtocol: "https",
      isAllowedUri: (address) => MAIL.href(address),
    },
  }),
];

type Tool = [
  label: string,
  icon: LucideIcon,
  markOrNode: string,
  toggle: (chain: ChainedCommands) => ChainedCommands,
];

const TOOLS: Tool[] = [
  ["Bold", Bold, "bold", (chain) => chain.toggleBold()],
  ["Italic", Italic, "italic", (chain) => chain.toggleItalic()],
  ["Underline", Underline, "underline", (chain) => chain.toggleUnderline()],
  ["Strikethrough", Strikethrough, "strike", (chain) => chain.toggleStrike()],
  ["Heading", Heading2, "heading", (chain) => chain.toggleHeading({ level: 2 })],
  ["Bulleted list", List, "bulletList", (chain) => chain.toggleBulletList()],
  ["Numbered list", ListOrdered, "orderedList", (chain) => chain.toggleOrderedList()],
  ["Quote", Quote, "blockquote", (chain) => chain.toggleBlockquote()],
];

const CONTENT = cn(
  "min-h-36 space-y-2 px-3 py-2 wrap-anywhere whitespace-pre-wrap outline-none",
  "[&_:is(h2,h3)]:font-bold [&_a]:text-accent-ink [&_a]:underline [&_h2]:text-lg",
  "[&_:is(ol,ul)]:pl-5 [&_blockquote]:border-l-2 [&_blockquote]:pl-3 [&_ol]:list-decimal [&_ul]:list-disc",
);

interface Props {
  control: ControlProps;
  /** Read once. To load another text, give the editor a new `key`. */
  initialHtml: string;
  /** Gets the empty string while there is no text, although the editor then holds an empty paragraph. */
  onChange: (html: string) => void;
}

export function NewsRichEditor({ control, initialHtml, onChange }: Props) {
  const prompt = usePrompt();
  const aria = Object.entries(control).flatMap(([name, value]) =>
    value ? [[name, String(value)] as const] : [],
  );
  const editor = useEditor({
    extensions: EXTENSIONS,
    content: initialHtml,
    injectCSS: false,
    shouldRerenderOnTransaction: true,
    editorProps: {
      attributes: {
        ...Object.fromEntries(aria),
        role: "textbox",
        "aria-multiline": "true",
        class: CONTENT,
      },
    },
    onUpdate: (update) => onChange(update.editor.getText().trim() ? update.editor.getHTML() : ""),
  });

  function applyLink(href: string) {
    const chain = editor.chain().focus().extendMarkRange("link");
    const hasText = !editor.state.selection.empty || editor.isActive("link");
    const marks = [{ type: "link", attrs: { href } }];
    if (!href) chain.unsetLink().run();
    else if (hasText) chain.setLink({ href }).run();
    else chain.insertContent({ type: "text", text: href, marks }).run();
  }

  const askForLink = () =>
    prompt.ask({
      title: "Link in the text",
      description: "Leave the address empty to remove the link.",
      label: "Address",
      placeholder: "https://",
      confirmLabel: "Apply",
      defaultValue: String(editor.getAttributes("link")["href"] ?? ""),
      validate: (typed) =>
        typed.trim() !== "" && !MAIL.href(typed.trim()) && "Start with https:// or mailto:.",
      onSubmit: (typed) => applyLink(typed.trim()),
    });

  const button = (label: string, icon: LucideIcon, markOrNode: string, onClick: () => unknown) => (
    <IconButton
      key={label}
      label={label}
      icon={icon}
      size="sm"
      aria-pressed={editor.isActive(markOrNode)}
      className="aria-pressed:bg-accent-soft aria-pressed:text-accent-ink"
      // Keeps the caret in the text, so that the next key isn't lost.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onClick}
    />
  );

  return (
    <div className="rounded-md border border-control bg-surface -outline-offset-1 outline-focus has-aria-invalid:border-danger has-[[role=textbox]:focus]:outline-2">
      <div className="flex flex-wrap gap-0.5 border-b p-1">
        {TOOLS.map(([label, icon, name, toggle]) =>
          button(label, icon, name, () => toggle(editor.chain().focus()).run()),
        )}
        {button("Insert link", Link, "link", askForLink)}
      </div>
      <EditorContent editor={editor} />
      {prompt.dialog}
    </div>
  );
}
