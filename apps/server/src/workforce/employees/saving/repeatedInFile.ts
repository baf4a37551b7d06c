/** Refusals of what an earlier row of the file has already. Nobody has been stored yet, so there is no other record. */
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { quotable, textOf } from "@quorvex/rules/rti/fieldText";
import { type Refused, refused } from "../../../platform/requests/refused.ts";

export const EMAIL_REPEATED: Refused = refused(409, {
  code: "EMAIL_IN_USE",
  field: "email",
  tr: "Dosyanın önceki bir satırında da bu e-posta var. Aynı kişiyse bir satırın işaretini kaldırın; değilse e-postayı boş bırakabilirsiniz.",
  en: "An earlier row of the file has the same email address. If this is the same person, untick one row. Otherwise you can leave the email empty.",
});

/** `clash` is the refusal that the earlier row would cause as a stored record. */
export function ninoRepeated({ body }: Refused): Refused {
  const who = quotable(textOf(answersIn(body["existing"])["name"]));
  return refused(409, {
    code: "NINO_IN_USE",
    field: "nicNumber",
    tr: `Dosyanın önceki bir satırında da bu NI numarası var (${who}). Aynı kişiyse bir satırın işaretini kaldırın; değilse numarayı düzeltin.`,
    en: `An earlier row of the file has the same National Insurance number (${who}). If this is the same person, untick one row. Otherwise correct the number.`,
  });
}
