/** The rich text of a news item. It offers only what the main API's sanitiser keeps. */
import { MAIL } from "@quorvex/rules/html/profiles";
import type { ControlProps } from "@quorvex/ui/Field";
import { FormatButton, richTextAttributes, RichTextFrame } from "@quorvex/ui/RichText";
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

interface Props {
  control: ControlProps;
  /** Read once. To load another text, give the editor a new `key`. */
  initialHtml: string;
  /** Gets the empty string while there is no text, although the editor then holds an empty paragraph. */
  onChange: (html: string) => void;
}

export function NewsRichEditor({ control, initialHtml, onChange }: Props) {
  const prompt = usePrompt();
  const editor = useEditor({
    extensions: EXTENSIONS,
    content: initialHtml,
    injectCSS: false,
    shouldRerenderOnTransaction: true,
    editorProps: { attributes: richTextAttributes(control) },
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

  const toolbar = (
    <>
      {TOOLS.map(([label, icon, name, toggle]) => (
        <FormatButton
          key={name}
          label={label}
          icon={icon}
          isActive={editor.isActive(name)}
          onClick={() => toggle(editor.chain().focus()).run()}
        />
      ))}
      <FormatButton
        label="Insert link"
        icon={Link}
        isActive={editor.isActive("link")}
        onClick={askForLink}
      />
    </>
  );

  return (
    <RichTextFrame toolbar={toolbar}>
      <EditorContent editor={editor} />
      {prompt.dialog}
    </RichTextFrame>
  );
}
