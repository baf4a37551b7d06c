/*
 * Holds the kit's own texts in English and Turkish and hands one set to components through a React
 * context. The English object sets the shape: its type is what the Turkish one must match and what
 * the context carries. `useWords` reads the nearest provider's set.
 */
import { createContext, use } from "react";

const en = {
  close: "Close",
  cancel: "Cancel",
  clear: "Clear",
  retry: "Try again",
  loading: "Loading",
  failed: "This could not be loaded",
  help: "More information",
  select: "Select",
  showOptions: "Show options",
  noMatches: "No matches",
  choiceInvalid: "Choose one from the list",
  showPassword: "Show password",
  hidePassword: "Hide password",
  openCalendar: "Open calendar",
  datePlaceholder: "dd/mm/yyyy",
  dateInvalid: "Enter a real date, like 06/04/2026",
  amountInvalid: "Enter an amount, like 1,234.50",
  wholeNumberInvalid: "Enter a whole number, like 1250",
  // Texts that depend on a value are functions, so each language can put the value where its
  // grammar wants it.
  numberInvalid: (decimals: number) =>
    `Enter a number with up to ${decimals} decimal places, like 7.5`,
  negativeInvalid: "Enter zero or more",
  selectAll: "Select all",
  selectRow: (name: string) => `Select ${name}`,
  stepDone: "completed",
  dropFiles: "Drop a file here, or",
  browse: "choose one",
  folderDropped: "Nothing was added, because a folder can't be. Choose the files in it.",
  messages: "Messages",
  alerts: "Alerts",
  unsaved: {
    title: "Close without saving?",
    text: "What you typed will be lost.",
    stay: "Keep editing",
    leave: "Close without saving",
  },
  pagination: {
    label: "Pages",
    showing: "Showing",
    of: "of",
    previous: "Previous page",
    next: "Next page",
    page: (page: number) => `Page ${page}`,
  },
};

/**
 * The annotation makes a missing or extra key a type error, in the nested groups too. It works
 * because `en` has no `as const`: its texts have the type `string`, not their exact English
 * wording.
 */
const tr: typeof en = {
  close: "Kapat",
  cancel: "Vazgeç",
  clear: "Temizle",
  retry: "Tekrar dene",
  loading: "Yükleniyor",
  failed: "Bu bölüm yüklenemedi",
  help: "Daha fazla bilgi",
  select: "Seçin",
  showOptions: "Seçenekleri göster",
  noMatches: "Eşleşen kayıt yok",
  choiceInvalid: "Listeden birini seçin",
  showPassword: "Şifreyi göster",
  hidePassword: "Şifreyi gizle",
  openCalendar: "Takvimi aç",
  datePlaceholder: "gg/aa/yyyy",
  dateInvalid: "Geçerli bir tarih girin, örneğin 06/04/2026",
  amountInvalid: "Bir tutar girin, örneğin 1,234.50",
  wholeNumberInvalid: "Bir tam sayı girin, örneğin 1250",
  numberInvalid: (decimals) => `En fazla ${decimals} ondalık basamaklı bir sayı girin, örneğin 7.5`,
  negativeInvalid: "Sıfır veya daha büyük bir değer girin",
  selectAll: "Tümünü seç",
  // After a colon the name can stand unchanged. Inside a Turkish sentence it would need an ending
  // that depends on its last sounds.
  selectRow: (name) => `Seç: ${name}`,
  stepDone: "tamamlandı",
  dropFiles: "Dosyayı buraya bırakın veya",
  browse: "seçin",
  folderDropped:
    "Klasör eklenemediği için hiçbir şey eklenmedi. Klasörün içindeki dosyaları seçin.",
  messages: "İletiler",
  alerts: "Uyarılar",
  unsaved: {
    title: "Kaydetmeden kapatılsın mı?",
    text: "Yazdıklarınız kaybolacak.",
    stay: "Düzenlemeye devam et",
    leave: "Kaydetmeden kapat",
  },
  pagination: {
    label: "Sayfalar",
    showing: "Gösterilen",
    of: "/",
    previous: "Önceki sayfa",
    next: "Sonraki sayfa",
    page: (page) => `Sayfa ${page}`,
  },
};

export const WORDS = { en, tr };
export type Words = typeof en;
/**
 * Without a provider above it, a component gets the English texts and doesn't fail.
 */
export const WordsContext = createContext(en);

/** The kit's own texts, in the language given to `UiProvider`. */
export const useWords = () => use(WordsContext);
