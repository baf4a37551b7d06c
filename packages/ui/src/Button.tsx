import { LoaderCircle, type LucideIcon } from "lucide-react";
import { type ComponentProps, type MouseEvent, use } from "react";
import { cn } from "./cn.ts";
import { FormBusyContext } from "./formState.ts";
import { HoverLabel } from "./HoverLabel.tsx";
import { buttonClass, type ButtonVariant, type ControlSize } from "./styles.ts";
import { useSingleRun } from "./useSingleRun.ts";

export type ButtonProps = Omit<ComponentProps<"button">, "onClick"> & {
  variant?: ButtonVariant;
  size?: ControlSize;
  icon?: LucideIcon;
  iconEnd?: LucideIcon;
  busy?: boolean;
  /** Return a promise to keep the button busy until it settles. */
  onClick?: (event: MouseEvent<HTMLButtonElement>) => unknown;
};

/** These change what is on screen, and the second click of a double click would meet what comes next. */
function ignoresSecondClick({ type, variant }: ButtonProps): boolean {
  return type === "submit" || variant === "primary" || variant === "danger";
}

export function Button(props: ButtonProps) {
  const { variant, size, icon: Icon, iconEnd: IconEnd, busy: busyProp, ...button } = props;
  const [running, run] = useSingleRun();
  const formBusy = use(FormBusyContext);
  const busy = busyProp || running || (formBusy && button.type === "submit");
  const iconClass = size === "sm" ? "size-3.5" : undefined;

  function click(event: MouseEvent<HTMLButtonElement>) {
    if (busy || (event.detail > 1 && ignoresSecondClick(props))) event.preventDefault();
    else run(() => button.onClick?.(event));
  }

  return (
    <button
      type="button"
      // Not `disabled`: a disabled button loses the keyboard focus.
      {...(busy && { "aria-disabled": true, "aria-busy": true })}
      {...button}
      className={cn(buttonClass(variant, size), button.className)}
      onClick={click}
    >
      {busy && <LoaderCircle className={cn("animate-spin", iconClass)} />}
      {!busy && Icon && <Icon className={iconClass} />}
      {button.children}
      {IconEnd && <IconEnd className={iconClass} />}
    </button>
  );
}

type IconButtonProps = Omit<ButtonProps, "icon" | "iconEnd"> & { icon: LucideIcon; label: string };

/** `label` is the accessible name, and shows on hover and focus. */
export function IconButton({ label, variant = "ghost", className, ...button }: IconButtonProps) {
  return (
    <HoverLabel label={label}>
      <Button
        aria-label={label}
        variant={variant}
        className={cn("px-0", button.size === "sm" ? "w-7" : "w-9", className)}
        {...button}
      />
    </HoverLabel>
  );
}
