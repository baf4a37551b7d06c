import { getContacts } from "../../api/employer";
import { Note } from "../../components/Note";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";

export const contactsKey = (linkId: string | null): string => `er:${linkId}:contacts`;

export const useContacts = (linkId: string | null) =>
  useLinkQuery(linkId, contactsKey(linkId), getContacts);

export function FrozenNote() {
  const t = useT();
  return (
    <Note
      tone="amber"
      icon="lock"
      title={t("employer.vaFrozenTitle")}
      text={t("employer.vaFrozenBody")}
    />
  );
}
