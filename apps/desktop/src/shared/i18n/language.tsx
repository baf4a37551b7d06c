import { createContext, type ReactNode, use, useEffect, useMemo, useState } from "react";
import { setItem } from "../storage.ts";
import type { Language } from "./dictionary.ts";
import { sharedTexts, storedLanguage, type Texts, type Translator } from "./translate.ts";

interface LanguageChoice {
  language: Language;
  setLanguage: (language: Language) => void;
  /** Knows the shared texts only; `useT` adds a feature's. */
  t: Translator;
}

const LanguageContext = createContext<LanguageChoice | null>(null);

export function LanguageProvider({ children }: { children: ReactNode }) {
  const [language, setCurrent] = useState(storedLanguage);
  useEffect(() => {
    setItem("language", language);
    document.documentElement.lang = language;
  }, [language]);

  const choice = useMemo(() => {
    function setLanguage(chosen: Language): void {
      // Stored before the render, which may already call `langText`.
      setItem("language", chosen);
      setCurrent(chosen);
    }
    return { language, setLanguage, t: sharedTexts[language] };
  }, [language]);
  return <LanguageContext value={choice}>{children}</LanguageContext>;
}

export function useLanguage(): LanguageChoice {
  const choice = use(LanguageContext);
  if (!choice) throw new Error("useLanguage must be used within a LanguageProvider");
  return choice;
}

/** A feature's `t`. Its identity changes only with the language. */
export function useT<Table>(texts: Texts<Table>): Translator<Table> {
  return texts[useLanguage().language];
}
