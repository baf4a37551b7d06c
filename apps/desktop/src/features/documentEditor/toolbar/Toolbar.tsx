/*
 * Lays out the editor's toolbar and turns its controls into commands for the page. Menus go
 * through `choose`, which closes the menu and runs the command; the toggle buttons run theirs
 * directly, and undo and redo are calls on the editor itself. What the font, size, colour and
 * toggle controls show is read from the page by useCaretFormat, not remembered from the last
 * click. The image and link buttons first gather input of their own, through a file chooser and a
 * dialog, and run a command once they have it.
 */
import { IconButton } from "@quorvex/ui/Button";
import { toast } from "@quorvex/ui/toast.ts";
import {
  Baseline,
  Bold,
  Braces,
  ImagePlus,
  Italic,
  Link,
  List,
  Redo2,
  Table,
  TextAlignStart,
  Underline,
  Undo2,
} from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import {
  applyColor,
  applyFontFamily,
  handleAlignSelect,
  handleBoldSelect,
  handleFontSizeSelect,
  handleItalicSelect,
  handleUnderlineSelect,
} from "../page/format.ts";
import { IMAGE_TYPES, imageProblem, insertImageAtCaret, readImage } from "../page/images.ts";
import { insertLinkAtSelection, linkAt } from "../page/links.ts";
import { handleListSelect, handleSubList } from "../page/lists.ts";
import type { Command, PageEditor } from "../page/pageEditor.ts";
import { insertTableAtCaret } from "../page/tables.ts";
import { insertVariableAtCaret } from "../page/variables.ts";
import { texts } from "../texts.ts";
import {
  AlignMenu,
  ColorPicker,
  FontMenu,
  FontSizeSelector,
  ListMenu,
  TablePicker,
} from "./formatMenus.tsx";
import { LinkAddModal } from "./LinkAddModal.tsx";
import { ToolMenu } from "./ToolMenu.tsx";
import { useCaretFormat } from "./useCaretFormat.ts";
import { VariableMenu } from "./VariableMenu.tsx";

/**
 * `name` does three jobs: it is the React key, the last part of the label's text key, and the
 * field of the caret format that says whether the button is pressed. `as const` keeps the names
 * literal, so that `format[name]` type-checks. A new toggle therefore needs a boolean of the same
 * name in the format.
 */
const TOGGLES = [
  { name: "bold", icon: Bold, command: handleBoldSelect },
  { name: "italic", icon: Italic, command: handleItalicSelect },
  { name: "underline", icon: Underline, command: handleUnderlineSelect },
] as const;

/**
 * One element used in several places, which React allows because elements are immutable. It is
 * hidden from screen readers, as it separates only visually.
 */
const divider = <span aria-hidden className="mx-1 h-5 w-px bg-line" />;

/** `children` stand at the right end. */
export function Toolbar({ editor, children }: { editor: PageEditor; children: ReactNode }) {
  const t = useT(texts);
  // For display only. It lags behind the caret by a short delay, so the commands work on the range
  // that `editor.run` gives them.
  const format = useCaretFormat(editor);

  // `run` supplies the range and the page, so a menu only has to wrap the chosen value: picking 2
  // rows and 3 columns becomes `(range) => insertTableAtCaret(range, 2, 3)`. The menu is told to
  // close first, since a command gives the focus to the page.
  function choose(close: () => void, command: Command): void {
    close();
    editor.run(command);
  }

  // The alignment and list menus get no selected value, because the caret format doesn't carry
  // one. `editor.variables` is read when a variable is picked, not when the toolbar renders, so it
  // is the source that the editor is configured with by then.
  return (
    <fieldset
      aria-label={t("documentEditor.toolbar.label")}
      className="flex min-w-0 flex-wrap items-center gap-0.5 border-b bg-surface px-2 py-1.5"
    >
      <IconButton
        icon={Undo2}
        label={t("documentEditor.toolbar.undo")}
        className="size-8"
        onClick={() => editor.undo()}
      />
      <IconButton
        icon={Redo2}
        label={t("documentEditor.toolbar.redo")}
        className="size-8"
        onClick={() => editor.redo()}
      />
      {divider}
      <ToolMenu
        label={t("documentEditor.toolbar.font")}
        value={format.font}
        text={<span className="w-24 truncate text-left">{format.font}</span>}
        className="max-h-[min(24rem,var(--available-height))] w-72"
      >
        {(close) => (
          <FontMenu
            selected={format.font}
            onSelect={(font) => choose(close, (range) => applyFontFamily(range, font))}
          />
        )}
      </ToolMenu>
      <ToolMenu
        label={t("documentEditor.toolbar.size")}
        value={`${format.size}pt`}
        text={<span className="w-8 text-left">{format.size}pt</span>}
      >
        {(close) => (
          <FontSizeSelector
            selected={format.size}
            onSelect={(size) => choose(close, (range) => handleFontSizeSelect(range, size))}
          />
        )}
      </ToolMenu>
      {divider}
      {TOGGLES.map(({ name, icon, command }) => (
        <IconButton
          key={name}
          icon={icon}
          label={t(`documentEditor.toolbar.${name}`)}
          aria-pressed={format[name]}
          className="size-8 aria-pressed:bg-accent-soft aria-pressed:text-accent-ink"
          // The page keeps the focus, and with it a format that is waiting for the next letters.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => editor.run(command)}
        />
      ))}
      <ToolMenu label={t("documentEditor.toolbar.color")} icon={Baseline}>
        {(close) => (
          <ColorPicker
            selected={format.color}
            onSelect={(color) => choose(close, (range) => applyColor(range, color))}
          />
        )}
      </ToolMenu>
      {divider}
      <ToolMenu
        label={t("documentEditor.toolbar.align")}
        icon={TextAlignStart}
        className="min-w-44"
      >
        {(close) => (
          <AlignMenu
            onSelect={(side) =>
              choose(close, (range, page) => handleAlignSelect(range, page, side))
            }
          />
        )}
      </ToolMenu>
      <ToolMenu label={t("documentEditor.toolbar.list")} icon={List} className="min-w-44">
        {(close) => (
          <ListMenu
            onListSelect={(kind) =>
              choose(close, (range, page) => handleListSelect(range, page, kind))
            }
            onSubListSelect={() => choose(close, handleSubList)}
          />
        )}
      </ToolMenu>
      {divider}
      <ToolMenu label={t("documentEditor.toolbar.table")} icon={Table}>
        {(close) => (
          <TablePicker
            onSelect={(rows, cols) =>
              choose(close, (range) => insertTableAtCaret(range, rows, cols))
            }
          />
        )}
      </ToolMenu>
      <ImageButton editor={editor} />
      <LinkButton editor={editor} />
      <div className="ml-auto flex items-center gap-0.5">
        <ToolMenu
          label={t("documentEditor.toolbar.variables")}
          icon={Braces}
          text={t("documentEditor.toolbar.variables")}
          align="center"
        >
          {(close) => (
            <VariableMenu
              onVariableSelect={(name) =>
                choose(close, (range) => insertVariableAtCaret(range, name, editor.variables))
              }
            />
          )}
        </ToolMenu>
        {children}
      </div>
    </fieldset>
  );
}

/**
 * The visible button forwards its click to a hidden file input, which opens the file chooser and
 * delivers the file in its change event.
 */
function ImageButton({ editor }: { editor: PageEditor }) {
  const t = useT(texts);
  const chooser = useRef<HTMLInputElement>(null);

  // A file that imageProblem objects to isn't read, and the problem picks the message. A failed
  // read becomes null and gives the "unreadable" message. Since a rejected read is caught here,
  // the caller can drop the promise with `void`.
  async function insert(file: File): Promise<void> {
    const problem = imageProblem(file);
    const image = problem ? null : await readImage(file).catch(() => null);
    // `run` is called only after the read has finished, so the image goes to the range that the
    // editor supplies then, not to one kept from the click.
    if (image) editor.run((range) => insertImageAtCaret(range, image));
    else toast.error(t(`documentEditor.image.${problem ?? "unreadable"}`));
  }

  return (
    <>
      <IconButton
        icon={ImagePlus}
        label={t("documentEditor.toolbar.image")}
        className="size-8"
        onClick={() => chooser.current?.click()}
      />
      <input
        ref={chooser}
        type="file"
        hidden
        accept={IMAGE_TYPES.join()}
        onChange={({ target }) => {
          // Must be taken before the input is reset, because clearing `value` also empties
          // `files`. The File object itself stays usable for the read. It is undefined if no file
          // was chosen.
          const file = target.files?.[0];
          // So that the same file can be chosen again.
          target.value = "";
          if (file) void insert(file);
        }}
      />
    </>
  );
}

function LinkButton({ editor }: { editor: PageEditor }) {
  const t = useT(texts);
  // Doubles as the open flag. Null keeps the dialog unmounted, so each opening mounts it afresh
  // and its address field starts from the link just read.
  const [link, setLink] = useState<ReturnType<typeof linkAt> | null>(null);

  function handleLinkButtonClick(): void {
    // Read on the click, before the dialog opens and can take the focus from the page.
    setLink(linkAt(editor.range()));
  }

  // Closes the dialog before the command runs. The range isn't carried over from the click: `run`
  // supplies it again once the address is known.
  function add(address: string): void {
    setLink(null);
    editor.run((range) => insertLinkAtSelection(range, address));
  }

  return (
    <>
      <IconButton
        icon={Link}
        label={t("documentEditor.toolbar.link")}
        className="size-8"
        onClick={handleLinkButtonClick}
      />
      {link && <LinkAddModal {...link} onAddLink={add} onClose={() => setLink(null)} />}
    </>
  );
}
