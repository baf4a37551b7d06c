import { Eye, EyeOff, Search, X } from "lucide-react";
import { type ComponentProps, type ReactNode, useState } from "react";
import { Button } from "./Button.tsx";
import { cn } from "./cn.ts";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";
import { controlClass, type ControlSize } from "./styles.ts";
import { useWords } from "./words.ts";

type Replaced = "value" | "onChange" | "size" | "prefix" | "id" | "children";

export type TextInputProps = FieldProps &
  Omit<ComponentProps<"input">, Replaced> & {
    value: string;
    onChange?: (value: string) => void;
    size?: ControlSize;
    /** One sign or an icon inside the box, at the left. */
    prefix?: ReactNode;
    /** A short unit or a small button inside the box, at the right. */
    suffix?: ReactNode;
    inputClassName?: string;
  };

const AFFIX = "absolute inset-y-0 flex items-center text-sm text-subtle";

export function TextInput(props: TextInputProps) {
  const [field, own] = splitFieldProps(props);
  const { onChange, size, prefix, suffix, inputClassName, ...input } = own;
  const small = size === "sm";
  const unitWidth = typeof suffix === "string" ? `${suffix.length + 2.2}ch` : undefined;

  return (
    <Field {...field}>
      {(control) => (
        <div className="relative">
          {prefix && (
            <span className={cn(AFFIX, "pointer-events-none", small ? "left-2" : "left-3")}>
              {prefix}
            </span>
          )}
          <input
            autoComplete="off"
            style={{ paddingRight: unitWidth }}
            {...control}
            {...input}
            onChange={(event) => onChange?.(event.target.value)}
            className={cn(
              controlClass(size),
              "block",
              prefix ? (small ? "pl-7" : "pl-9") : null,
              suffix ? (small ? "pr-7" : "pr-9") : null,
              inputClassName,
            )}
          />
          {suffix && (
            <span
              className={cn(
                AFFIX,
                small ? "right-0" : "right-1",
                unitWidth && "pointer-events-none pr-2",
              )}
            >
              {suffix}
            </span>
          )}
        </div>
      )}
    </Field>
  );
}

/** A small button for the `suffix` of an input. */
export function InputButton(props: ComponentProps<typeof Button> & { "aria-label": string }) {
  return <Button variant="ghost" size="sm" className="w-7 px-0" {...props} />;
}

export function PasswordInput(props: Omit<TextInputProps, "type" | "suffix">) {
  const words = useWords();
  const [shown, setShown] = useState(false);
  const toggle = (
    <InputButton
      aria-label={shown ? words.hidePassword : words.showPassword}
      icon={shown ? EyeOff : Eye}
      onClick={() => setShown(!shown)}
    />
  );
  return <TextInput {...props} type={shown ? "text" : "password"} suffix={toggle} />;
}

/** The label is also the placeholder. */
export function SearchInput(props: Omit<TextInputProps, "type" | "prefix" | "suffix">) {
  const words = useWords();
  const clear = props.value && (
    <InputButton aria-label={words.clear} icon={X} onClick={() => props.onChange?.("")} />
  );
  return (
    <TextInput
      hideLabel
      placeholder={props.label}
      {...props}
      type="search"
      className={cn("w-64 max-w-full", props.className)}
      inputClassName="[&::-webkit-search-cancel-button]:hidden"
      prefix={<Search />}
      suffix={clear}
    />
  );
}

type TextareaProps = FieldProps &
  Omit<ComponentProps<"textarea">, Replaced> & {
    value: string;
    onChange?: (value: string) => void;
    inputClassName?: string;
  };

export function Textarea(props: TextareaProps) {
  const [field, { onChange, inputClassName, ...textarea }] = splitFieldProps(props);
  return (
    <Field {...field}>
      {(control) => (
        <textarea
          rows={4}
          {...control}
          {...textarea}
          onChange={(event) => onChange?.(event.target.value)}
          className={cn(controlClass(), "h-auto py-2", inputClassName)}
        />
      )}
    </Field>
  );
}
