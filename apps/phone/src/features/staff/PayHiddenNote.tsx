import { Note } from "../../components/Note";
import { useT } from "../../i18n/language";

/** Stands in for people's pay when a Viewer may not see it. */
export function PayHiddenNote() {
  const t = useT();
  return (
    <Note
      tone="muted"
      icon="lock"
      title={t("employer.payHidden")}
      text={t("employer.payHiddenBody")}
    />
  );
}
