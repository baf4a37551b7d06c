/*
 * Holds the Turkish texts of the two sample pages, under the same keys as the English ones.
 */
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

/**
 * The type is derived from the English object, which lets the compiler compare the two sets of
 * keys.
 */
export const tr: Translation<typeof en> = {
  departmentsPage: {
    title: "Departmanlar",
    addNew: "Yeni departman",
    sampleName: "Bilgi teknolojileri",
    sampleEmployees: "24 çalışan",
    manager: "Yönetici",
    founded: "Kuruluş",
    budget: "Bütçe",
  },
  projectsPage: {
    title: "Projeler",
    addNew: "Yeni proje",
    sampleName: "Web sitesi yenileme",
    sampleDepartment: "Bilgi teknolojileri",
    start: "Başlangıç",
    end: "Bitiş",
    status: "Durum",
    inProgress: "Devam ediyor",
    team: "Ekip",
  },
};
