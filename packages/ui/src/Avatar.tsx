import { Dot } from "./Badge.tsx";
import { cn } from "./cn.ts";
import type { Tone } from "./tone.ts";

const SIZES = { sm: "size-6 text-[10px]", md: "size-8 text-xs", lg: "size-12 text-lg" };
const TINTS = [
  "bg-hue-blue/20",
  "bg-hue-purple/20",
  "bg-hue-cyan/20",
  "bg-hue-pink/20",
  "bg-hue-gray/20",
  "bg-hue-orange/20",
];

type Props = {
  name: string;
  /** Replaces the letters taken from the name. */
  initials?: string;
  size?: keyof typeof SIZES;
  /** For a company. */
  square?: boolean;
  status?: Tone;
  className?: string;
};

function initialsOf(name: string) {
  const letters = name.match(/(?<![\p{L}\p{N}'’])[\p{L}\p{N}]/gu) ?? [];
  return letters.slice(0, 2).join("").toUpperCase();
}

/** Decorative: show the name beside it. A name always gets the same tint. */
export function Avatar({ name, initials, size = "md", square, status, className }: Props) {
  const hash = Array.from(name).reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  return (
    <span
      aria-hidden
      className={cn(
        "relative inline-grid shrink-0 place-items-center font-semibold text-ink select-none",
        square ? "rounded-[25%]" : "rounded-full",
        TINTS[hash % TINTS.length],
        SIZES[size],
        className,
      )}
    >
      {initials ?? initialsOf(name)}
      {status && <Dot tone={status} className="absolute right-0 bottom-0 ring-2 ring-surface" />}
    </span>
  );
}
