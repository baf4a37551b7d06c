/*
 * Email and password inputs built on `Field`, with the autofill and correction settings already
 * chosen. Both spread the caller's props last, so a caller can replace any default, including the
 * label.
 */
import { type ComponentProps, useState } from "react";
import { useT } from "../i18n/language";
import { Field } from "./Field";

type Props = Omit<ComponentProps<typeof Field>, "label"> & { label?: string };

/**
 * Capitals and autocorrection would alter an address or a password.
 */
const AS_TYPED = { autoCapitalize: "none", autoCorrect: false } as const;

export function EmailField(props: Props) {
  const t = useT();
  return (
    <Field
      label={t("auth.email")}
      inputMode="email"
      autoComplete="username"
      {...AS_TYPED}
      {...props}
    />
  );
}

/** Pass `autoComplete="new-password"` where a password is chosen. */
export function PasswordField(props: Props) {
  const t = useT();
  // Starts hidden, and each password field keeps its own state.
  const [isShown, setIsShown] = useState(false);
  return (
    <Field
      label={t("auth.password")}
      autoComplete="current-password"
      secureTextEntry={!isShown}
      rightIcon="eye"
      rightLabel={t(isShown ? "auth.hidePassword" : "auth.showPassword")}
      onRightPress={() => setIsShown(!isShown)}
      {...AS_TYPED}
      {...props}
    />
  );
}
