/*
 * Shows the current language as a row of the profile and lets the user pick another in a bottom
 * sheet. A choice goes two ways: into the app's own language setting at once, and through a queued
 * write to the account. When that write is done, the cached account is invalidated, so that the
 * row and the tick can follow the new locale.
 */
import type { PhoneLocale } from "@quorvex/contracts/api/mobile/auth";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { patchMe } from "../../api/me";
import { BottomSheet } from "../../components/BottomSheet";
import { ErrorLine } from "../../components/ErrorLine";
import { Footnote } from "../../components/Footnote";
import { ListItem } from "../../components/ListItem";
import { OptionRow } from "../../components/SelectField";
import { useMe } from "../../hooks/useActiveLink";
import { useWrite } from "../../hooks/useWrite";
import { setLang, useLang, useT } from "../../i18n/language";
import { invalidate } from "../../lib/queryCache";

/**
 * A new locale without a name here is a type error. The sheet has its own list of codes, which
 * must be extended by hand.
 */
const NAMES = { en: "English", tr: "Türkçe" } satisfies Record<PhoneLocale, string>;

/** The app changes language at once, also when the account can't be reached. */
export function LanguageRow() {
  const t = useT();
  const appLang = useLang();
  // The account's locale wins; the app's language only stands in until the account is there.
  const locale = useMe().data?.account.locale ?? appLang;
  const [isOpen, setIsOpen] = useState(false);
  const writer = useWrite();

  function choose(chosen: PhoneLocale): void {
    // The local switch doesn't wait for the write, so a failed save leaves the app in the chosen
    // language.
    setLang(chosen, { persist: true });
    setIsOpen(false);
    writer.queue({ send: () => patchMe({ locale: chosen }), onDone: () => invalidate("me") });
  }

  return (
    <>
      <ListItem
        chevron
        leadingIcon="globe"
        title={t("profile.language")}
        subtitle={NAMES[locale]}
        onPress={() => setIsOpen(true)}
      />
      <ErrorLine
        text={
          errorOf(writer.failure).isLost || writer.failure === null
            ? writer.text()
            : t("profile.languageUnsaved")
        }
      />
      <BottomSheet visible={isOpen} onClose={() => setIsOpen(false)} title={t("profile.language")}>
        {(["en", "tr"] as const).map((lang) => (
          <OptionRow
            key={lang}
            kind="radio"
            label={NAMES[lang]}
            isTicked={lang === locale}
            onPress={() => choose(lang)}
          />
        ))}
        <Footnote>{t("profile.languageNote")}</Footnote>
      </BottomSheet>
    </>
  );
}
