/** The product's controls, enlarged: most visitors come on a phone. */
import { cn } from "@quorvex/ui/cn.ts";
import { buttonClass, controlClass } from "@quorvex/ui/styles.ts";

const LARGE = "h-11 w-full gap-2 text-base";

export const PRIMARY_BUTTON = cn(buttonClass("primary"), LARGE);
export const SECONDARY_BUTTON = cn(buttonClass("secondary"), LARGE);
export const DARK_BUTTON = cn(PRIMARY_BUTTON, "bg-ink text-surface hover:bg-ink/85");
/** 16 px text, below which iOS zooms in on a focused field. */
export const INPUT = cn(controlClass(), "h-11 text-lg");

export const BAR_BUTTONS = {
  primary: cn(buttonClass("primary"), "h-10"),
  secondary: cn(buttonClass("secondary"), "h-10"),
};
