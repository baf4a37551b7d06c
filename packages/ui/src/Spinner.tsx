/*
 * Spins an icon inside an output element, which is a live region, and names it with the loading
 * word.
 */
import { LoaderCircle } from "lucide-react";
import { cn } from "./cn.ts";
import { useWords } from "./words.ts";

export function Spinner({ className }: { className?: string }) {
  const words = useWords();
  return (
    <output aria-label={words.loading} aria-busy className="inline-flex">
      <LoaderCircle className={cn("animate-spin text-muted", className)} />
    </output>
  );
}
