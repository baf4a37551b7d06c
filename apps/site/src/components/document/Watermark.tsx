/**
 * Lays faint diagonal hairlines and 24 tilted copies of a text over its positioned parent, hidden
 * from screen readers and transparent to clicks so that the document beneath stays usable.
 */
const COPIES = Array.from({ length: 24 }, (_, index) => index);
/**
 * Each repeat is 81px: 80px clear, then a 1px line.
 */
const HAIRLINES = "repeating-linear-gradient(-45deg, transparent 0 80px, currentColor 80px 81px)";

export function Watermark({ text }: { text: string }) {
  return (
    <div
      aria-hidden
      className="no-print pointer-events-none absolute inset-0 overflow-hidden text-black select-none"
    >
      <div className="absolute inset-0 opacity-8" style={{ backgroundImage: HAIRLINES }} />
      <div className="absolute inset-0 flex -rotate-35 flex-wrap gap-50 p-8">
        {COPIES.map((copy) => (
          <span
            key={copy}
            className="text-sm font-medium tracking-widest whitespace-nowrap text-hue-gray uppercase opacity-40"
          >
            {text}
          </span>
        ))}
      </div>
    </div>
  );
}
