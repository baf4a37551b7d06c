/*
 * A rich text editor for mail bodies, built on Tiptap, with a toolbar, a link dialog and variables
 * that can be inserted. The parent owns the HTML: edits go out through onChange, and a value that
 * differs from the editor's content is loaded back in. It is the default export because
 * MailBodyEditor loads it with React's lazy.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import type { ControlProps } from "@quorvex/ui/Field";
import { FormatButton, richTextAttributes, RichTextFrame } from "@quorvex/ui/RichText";
import { TextInput } from "@quorvex/ui/TextInput";
import { type Editor, EditorContent, useEditor } from "@tiptap/react";
import { StarterKit } from "@tiptap/starter-kit";
import { Bold, Italic, Link, List, ListOrdered, Underline } from "lucide-react";
import { type Ref, useEffect, useImperativeHandle, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { mailLinkTarget } from "./addresses.ts";
import { texts } from "./texts.ts";
import { VariableMenu } from "./VariableMenu.tsx";
import { WholePlaceholders } from "./wholePlaceholders.ts";

/**
 * An address is allowed as a link only if mailLinkTarget returns it unchanged, so pasted links
 * meet the same rule as typed ones. Clicking a link while editing does not open it.
 */
const EXTENSIONS = [
  WholePlaceholders,
  StarterKit.configure({
    codeBlock: false,
    link: { openOnClick: false, isAllowedUri: (address) => mailLinkTarget(address) === address },
  }),
];

/**
 * Each entry holds the Tiptap name, the icon and the command. The name also serves as the text key
 * and as the argument of isActive, so it must match all three uses.
 */
const TOGGLES = [
  ["bold", Bold, "toggleBold"],
  ["italic", Italic, "toggleItalic"],
  ["underline", Underline, "toggleUnderline"],
  ["bulletList", List, "toggleBulletList"],
  ["orderedList", ListOrdered, "toggleOrderedList"],
] as const;

/**
 * Tiptap gives "<p></p>" for an empty document, which a check for a required body would take for
 * content.
 */
const htmlOf = (editor: Editor) => (editor.isEmpty ? "" : editor.getHTML());

type Props = {
  control: ControlProps;
  value: string;
  onChange: (html: string) => void;
  insertRef?: Ref<(text: string) => void>;
};

export default function RichBody({ control, value, onChange, insertRef }: Props) {
  const t = useT(texts);
  const [isLinking, setLinking] = useState(false);
  // The toolbar reads isActive while rendering, so the component must render again on each
  // transaction; otherwise a button would not follow the cursor into bold text.
  const editor = useEditor({
    extensions: EXTENSIONS,
    content: value,
    injectCSS: false,
    shouldRerenderOnTransaction: true,
    editorProps: { attributes: richTextAttributes(control) },
    onUpdate: (update) => onChange(htmlOf(update.editor)),
  });

  // A chosen template replaces the text.
  useEffect(() => {
    // After typing, the parent hands back the same HTML, and this comparison keeps it from being
    // loaded again, which would disturb the cursor. emitUpdate is off so that loading a template
    // does not report itself as an edit.
    if (!editor.isDestroyed && value !== htmlOf(editor))
      editor.commands.setContent(value, { emitUpdate: false });
  }, [editor, value]);

  const insert = (text: string) => editor.chain().focus().insertContent(text).run();
  // Gives the caller the same insert function that the built-in menu uses. With an insertRef the
  // toolbar leaves that menu out.
  useImperativeHandle(insertRef, () => insert);

  // Three outcomes: an unusable address removes the link, a selection or an existing link gets the
  // new address, and otherwise the address is inserted as linked text.
  function applyLink(typed: string) {
    setLinking(false);
    const href = mailLinkTarget(typed);
    // With the cursor inside a link, this widens the selection to the whole link, so that changing
    // or removing it does not split it.
    const chain = editor.chain().focus().extendMarkRange("link");
    // The chain has not run yet, so this sees the user's own selection. A bare cursor inside a
    // link still counts as having text. In the last branch below, unsetMark ends the link so that
    // further typing stays plain.
    const hasText = !editor.state.selection.empty || editor.isActive("link");
    const marks = [{ type: "link", attrs: { href } }];
    if (href === null) chain.unsetLink().run();
    else if (hasText) chain.setLink({ href }).run();
    // Without a selection there is nothing to click on, so the address itself becomes the text.
    else chain.insertContent({ type: "text", text: href, marks }).unsetMark("link").run();
  }

  const toolbar = (
    <>
      {TOGGLES.map(([name, icon, command]) => (
        <FormatButton
          key={name}
          label={t(`bodyEditor.${name}`)}
          icon={icon}
          isActive={editor.isActive(name)}
          onClick={() => editor.chain().focus()[command]().run()}
        />
      ))}
      <FormatButton
        label={t("bodyEditor.link")}
        icon={Link}
        isActive={editor.isActive("link")}
        onClick={() => setLinking(true)}
      />
      {!insertRef && <VariableMenu className="ml-auto" onPick={insert} />}
    </>
  );

  return (
    <RichTextFrame toolbar={toolbar}>
      <EditorContent editor={editor} />
      {isLinking && (
        <LinkDialog
          href={String(editor.getAttributes("link")["href"] ?? "https://")}
          onApply={applyLink}
          onClose={() => setLinking(false)}
        />
      )}
    </RichTextFrame>
  );
}

function LinkDialog({
  href,
  onApply,
  onClose,
}: {
  href: string;
  onApply: (typed: string) => void;
  onClose: () => void;
}) {
  const t = useT(texts);
  const [typed, setTyped] = useState(href);
  return (
    <Dialog
      size="sm"
      title={t("bodyEditor.link")}
      onClose={onClose}
      isChanged="never"
      onSubmit={() => onApply(typed)}
      submitLabel={t("bodyEditor.apply")}
    >
      <TextInput
        label={t("bodyEditor.address")}
        hint={t("bodyEditor.addressHint")}
        value={typed}
        onChange={setTyped}
      />
    </Dialog>
  );
}
