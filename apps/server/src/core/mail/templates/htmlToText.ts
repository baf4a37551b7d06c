/** The plain-text part of a mail, made from its HTML. */
import { type Token, type TokenHandler, Tokenizer, TokenizerMode } from "parse5";

const names = (list: string): ReadonlySet<string> => new Set(list.split(" "));
const HIDDEN = names("script style title");
const PARAGRAPHS = names("p h1 h2 h3 h4 h5 h6 ul ol table blockquote pre hr");
const LINES = names("div li tr dt dd section article header footer");
const CELLS = names("td th");

type Piece = string | { href: string };

/** Works on tokens and builds no tree, so its time is linear for any input. */
class TextWriter implements TokenHandler {
  readonly #tokenizer = new Tokenizer({}, this);
  readonly #pieces: Piece[] = [];
  /** Separators are held back until more text follows, so that they never pile up. */
  #pendingNewlines = 0;
  #pendingSpace = false;
  #bullet = "";
  #isHidden = false;
  #href = "";

  read(html: string): Piece[] {
    this.#tokenizer.write(html, true);
    return this.#pieces;
  }

  onStartTag({ tagName, attrs }: Token.TagToken): void {
    if (HIDDEN.has(tagName)) {
      this.#isHidden = true;
      this.#tokenizer.state = TokenizerMode.RAWTEXT;
    }
    if (tagName === "a") this.#href = attrs.find(({ name }) => name === "href")?.value ?? "";
    if (tagName === "li") this.#bullet = "- ";
    if (tagName === "br") this.#pendingNewlines = Math.min(this.#pendingNewlines + 1, 2);
    this.#separate(tagName);
  }

  onEndTag({ tagName }: Token.TagToken): void {
    this.#isHidden = false;
    if (tagName === "a" && /^https?:/iu.test(this.#href)) this.#pieces.push({ href: this.#href });
    if (tagName === "li") this.#bullet = "";
    this.#separate(tagName);
  }

  onCharacter({ chars }: Token.CharacterToken): void {
    if (this.#isHidden) return;
    const separator = "\n".repeat(this.#pendingNewlines) || (this.#pendingSpace ? " " : "");
    this.#pieces.push(separator + this.#bullet + chars);
    this.#pendingNewlines = 0;
    this.#pendingSpace = false;
    this.#bullet = "";
  }

  onWhitespaceCharacter(): void {
    if (!this.#isHidden) this.#pendingSpace = true;
  }

  onNullCharacter(): void {}
  onComment(): void {}
  onDoctype(): void {}
  onEof(): void {}

  #separate(tagName: string): void {
    if (PARAGRAPHS.has(tagName)) this.#pendingNewlines = 2;
    else if (LINES.has(tagName)) this.#pendingNewlines ||= 1;
    else if (CELLS.has(tagName)) this.#pendingSpace = true;
  }
}

/** Takes a fragment or a whole document. A link's address is added unless the text shows it anyway. */
export function htmlToText(html: string): string {
  const pieces = new TextWriter().read(html);
  const words = new Set(pieces.flatMap((piece) => (typeof piece === "string" ? piece.trim() : [])));
  return pieces
    .map((piece) => {
      if (typeof piece === "string") return piece;
      return words.has(piece.href) ? "" : ` (${piece.href})`;
    })
    .join("")
    .trim();
}
