import type { Translation } from "../table";

export const en = {
  appearanceTitle: "Appearance",
  theme: "Theme",
  light: "Light",
  dark: "Dark",
  system: "System",
  colour: "Colour",
  purple: "Purple",
  green: "Green",
  appearanceNote: "Changes apply right away and are saved on this phone.",
  general: "General",
  notifications: "Notifications",
  notificationsSub: "Payslips, requests",
  security: "Security",
  securitySub: "Password and PIN",
  chooseLook: "Choose your look",
  chooseLookSub: "Pick a theme and colour. You can change it anytime in Profile › Appearance.",
  useSystemTheme: "Use system theme",
  useSystemThemeSub: "Match your phone’s light or dark setting",
} as const;

export const tr: Translation<typeof en> = {
  appearanceTitle: "Görünüm",
  theme: "Tema",
  light: "Açık",
  dark: "Koyu",
  system: "Sistem",
  colour: "Renk",
  purple: "Mor",
  green: "Yeşil",
  appearanceNote: "Değişiklikler hemen uygulanır ve bu telefona kaydedilir.",
  general: "Genel",
  notifications: "Bildirimler",
  notificationsSub: "Bordrolar, talepler",
  security: "Güvenlik",
  securitySub: "Şifre ve PIN",
  chooseLook: "Görünümünüzü seçin",
  chooseLookSub:
    "Bir tema ve renk seçin. İstediğiniz zaman Profil › Görünüm’den değiştirebilirsiniz.",
  useSystemTheme: "Sistem temasını kullan",
  useSystemThemeSub: "Telefonunuzun açık veya koyu ayarına uyar",
};
