/*
 * Draws pulsing placeholders, either a single block or a list of table-like rows built from such
 * blocks.
 */
import { cn } from "./cn.ts";

/** A grey block in the shape of what is loading. */
export function Skeleton({ className }: { className?: string }) {
  return <div data-skeleton className={cn("h-4 animate-pulse rounded-md bg-ink/7", className)} />;
}

/**
 * Even rows start with a quarter-width bar and odd ones with a fifth, so the first column looks
 * uneven like real text.
 */
export function SkeletonRows({ rows = 5 }: { rows?: number }) {
  return (
    <div className="divide-y">
      {Array.from({ length: rows }, (_, row) => (
        <div key={row} className="flex h-11 items-center gap-6 px-5">
          <Skeleton className={cn("h-3", row % 2 ? "w-1/5" : "w-1/4")} />
          <Skeleton className="h-3 w-1/6" />
          <Skeleton className="ml-auto h-3 w-1/8" />
        </div>
      ))}
    </div>
  );
}
