import { Button, IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import type { ControlProps } from "@quorvex/ui/Field";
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

const EXTENSIONS = [
  WholePlaceholders,
  StarterKit.configure({
    codeBlock: false,
    link: { openOnClick: false, isAllowedUri: (address) => mailLinkTarget(address) === address },
  }),
];

const TOGGLES = [
  ["bold", Bold, "toggleBold"],
  ["italic", Italic, "toggleItalic"],
  ["underline", Underline, "toggleUnderline"],
  ["bulletList", List, "toggleBulletList"],
  ["orderedList", ListOrdered, "toggleOrderedList"],
] as const;

const CONTENT =
  "min-h-32 px-3 py-2 whitespace-pre-wrap outline-none [&_a]:text-accent-ink [&_a]:underline [&_ol]:list-decimal [&_ol]:pl-5 [&_ul]:list-disc [&_ul]:pl-5 [&>*+*]:mt-1.5";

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
  const aria = Object.entries(control).flatMap(([name, text]) =>
    text ? [[name, String(text)] as const] : [],
  );
  const editor = useEditor({
    extensions: EXTENSIONS,
    content: value,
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
    onUpdate: (update) => onChange(htmlOf(update.editor)),
  });

  // A chosen template replaces the text.
  useEffect(() => {
    if (!editor.isDestroyed && value !== htmlOf(editor))
      editor.commands.setContent(value, { emitUpdate: false });
  }, [editor, value]);

  const insert = (text: string) => editor.chain().focus().insertContent(text).run();
  useImperativeHandle(insertRef, () => insert);

  function applyLink(typed: string) {
    setLinking(false);
    const href = mailLinkTarget(typed);
    const link = editor.chain().focus().extendMarkRange("link");
    (href === null ? link.unsetLink() : link.setLink({ href })).run();
  }

  return (
    <div className="rounded-md border border-control bg-surface outline-focus has-[[role=textbox]:focus]:outline-2">
      <div className="flex flex-wrap items-center gap-0.5 border-b p-1">
        {TOGGLES.map(([name, icon, command]) => (
          <IconButton
            key={name}
            icon={icon}
            size="sm"
            variant="ghost"
            label={t(`bodyEditor.${name}`)}
            aria-pressed={editor.isActive(name)}
            className={cn(editor.isActive(name) && "bg-accent-soft text-accent-ink")}
            onClick={() => editor.chain().focus()[command]().run()}
          />
        ))}
        <IconButton
          icon={Link}
          size="sm"
          variant="ghost"
          label={t("bodyEditor.link")}
          onClick={() => setLinking(true)}
        />
        {!insertRef && <VariableMenu className="ml-auto" onPick={insert} />}
      </div>
      <EditorContent editor={editor} />
      {isLinking && (
        <LinkDialog
          href={String(editor.getAttributes("link")["href"] ?? "https://")}
          onApply={applyLink}
          onClose={() => setLinking(false)}
        />
      )}
    </div>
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
      onSubmit={() => onApply(typed)}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary">
            {t("bodyEditor.apply")}
          </Button>
        </>
      }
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
