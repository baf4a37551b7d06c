/** The guide's categories, modules and tags. Their texts are in `en.ts` and `tr.ts`. */
import {
  Banknote,
  Calendar,
  CalendarCheck,
  FileText,
  ListChecks,
  Rocket,
  Send,
  Settings,
  StickyNote,
  Users,
} from "lucide-react";

export const GUIDE_CATEGORIES = [
  { id: "gs", icon: Rocket },
  { id: "emp", icon: Users },
  { id: "pay", icon: Banknote },
  { id: "sub", icon: Send },
  { id: "ye", icon: CalendarCheck },
  { id: "set", icon: Settings },
] as const;

export const GUIDE_MODULES = [
  { id: "notes", icon: StickyNote },
  { id: "tasks", icon: ListChecks },
  { id: "documents", icon: FileText },
  { id: "calendar", icon: Calendar },
] as const;

export const SECTIONS = [...GUIDE_CATEGORIES, ...GUIDE_MODULES];

export type Section = (typeof SECTIONS)[number];
export type SectionId = Section["id"];

/** The search matches a tag's labels, not its key. */
export const GUIDE_TAGS = {
  "pay-frequency": { en: "Pay frequency", tr: "Ödeme sıklığı" },
  employees: { en: "Employees", tr: "Çalışanlar" },
  "mid-year": { en: "Mid-year change", tr: "Yıl ortası değişiklik" },
  hmrc: { en: "HMRC", tr: "HMRC" },
  fps: { en: "FPS", tr: "FPS" },
  eps: { en: "EPS", tr: "EPS" },
  "new-starter": { en: "New starter", tr: "Yeni başlayan" },
  leavers: { en: "Leavers", tr: "Ayrılanlar" },
  "tax-code": { en: "Tax code", tr: "Vergi kodu" },
  payroll: { en: "Payroll", tr: "Bordro" },
  benefits: { en: "Benefits", tr: "Yan haklar" },
  "year-end": { en: "Year end", tr: "Yıl sonu" },
  settings: { en: "Settings", tr: "Ayarlar" },
  company: { en: "Company", tr: "Şirket" },
  "getting-started": { en: "Getting started", tr: "Başlarken" },
  pension: { en: "Pension", tr: "Emeklilik" },
  account: { en: "Account", tr: "Hesap" },
  import: { en: "Import", tr: "İçe aktarma" },
  statutory: { en: "Statutory pay", tr: "Yasal ödemeler" },
  ssp: { en: "Sick pay", tr: "Hastalık ödemesi" },
  ir35: { en: "IR35", tr: "IR35" },
  director: { en: "Directors", tr: "Direktörler" },
  tools: { en: "Tools", tr: "Araçlar" },
  notes: { en: "Notes", tr: "Notlar" },
  tasks: { en: "Tasks", tr: "Görevler" },
  calendar: { en: "Calendar", tr: "Takvim" },
  documents: { en: "Documents", tr: "Belgeler" },
} as const;

export type Tag = keyof typeof GUIDE_TAGS;

export const isTag = (key: string | null): key is Tag =>
  key !== null && Object.hasOwn(GUIDE_TAGS, key);
