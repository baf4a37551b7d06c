import type { LucideIcon } from "lucide-react";
import { cn } from "./cn.ts";

const COLOURS = new Map([
  ["one-time", "bg-hue-gray"],
  ["weekly", "bg-hue-blue"],
  ["monthly", "bg-hue-purple"],
  ["annual", "bg-hue-green"],
  ["ongoing", "bg-hue-cyan"],
  ["fixed_term", "bg-hue-orange"],
  ["one_time", "bg-hue-red"],
]);

type Props = { icon: LucideIcon; value: string; chosen: boolean };

/** The icon of a select's option, coloured by its value: strong when chosen, light otherwise. */
export function OptionBadge({ icon: Icon, value, chosen }: Props) {
  return (
    <span
      className={cn(
        "grid size-5 shrink-0 place-items-center rounded-full bg-linear-to-br from-transparent to-black/15 text-white",
        COLOURS.get(value) ?? (chosen ? "bg-hue-blue" : "bg-hue-gray"),
        !chosen && "opacity-65",
      )}
    >
      <Icon className="size-3" />
    </span>
  );
}
