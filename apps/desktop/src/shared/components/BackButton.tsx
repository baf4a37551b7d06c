import { Button, type ButtonProps } from "@quorvex/ui/Button";
import { ArrowLeft } from "lucide-react";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

/** Leads to a wizard's previous step. */
export function BackButton(props: Pick<ButtonProps, "variant" | "className" | "onClick">) {
  const t = useT(sharedTexts);
  return (
    <Button icon={ArrowLeft} {...props}>
      {t("common.back")}
    </Button>
  );
}
