/**
 * Draws pulsing grey blocks in the shape of a header bar and an A4 page, marked as busy, to stand
 * where a document will appear.
 */
const BLOCK = "animate-placeholder rounded-md bg-line motion-reduce:animate-none";

export function DocumentPlaceholder() {
  return (
    <div aria-busy className="no-print">
      <div className="border-b bg-surface">
        <div className="mx-auto flex h-20 max-w-225 items-center justify-between px-4">
          <div className={`h-9 w-44 ${BLOCK}`} />
          <div className={`h-9 w-24 ${BLOCK}`} />
        </div>
      </div>
      <div className={`mx-auto my-4 min-h-[297mm] max-w-[210mm] ${BLOCK}`} />
    </div>
  );
}
