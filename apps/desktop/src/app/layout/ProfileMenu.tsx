/*
 * Shows who is signed in and opens a menu for language, theme and signing out. User, language and
 * theme all come from shared hooks, and choices go back through their setters or a dispatched
 * `logout`, so nothing is stored here. `compact` only changes the button; the menu is the same at
 * both widths.
 */
import { Avatar } from "@quorvex/ui/Avatar";
import { cn } from "@quorvex/ui/cn.ts";
import { Menu, MenuGroup, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { ChevronsUpDown, Languages, LogOut, Moon } from "lucide-react";
import { fullName } from "../../shared/formats/names.ts";
import { useLanguage, useT } from "../../shared/i18n/language.tsx";
import { LANGUAGES } from "../../shared/i18n/languages.ts";
import { logout } from "../../shared/session/authSlice.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { useTheme } from "../../shared/theme/theme.tsx";
import { texts } from "../texts.ts";

export function ProfileMenu({ compact }: { compact: boolean }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const user = useUser();
  const { language, setLanguage } = useLanguage();
  const { theme, toggleTheme } = useTheme();
  // `||` rather than `??`, because an empty name must also fall through to the email.
  const name = fullName(user) || user?.email || "Admin";
  // The language matters for the capital: "i" becomes "İ" under Turkish rules and "I" under
  // English ones.
  const initial = (user?.firstName || user?.email || "A").charAt(0).toLocaleUpperCase(language);

  // The hidden label comes first at both widths, so the button's accessible name starts the same
  // way even when name and email are left out. The frame's tour finds the button by that start.
  const trigger = (
    <button
      type="button"
      className={cn(
        "flex h-11 items-center gap-2.5 rounded-lg text-left hover:bg-white/6 data-popup-open:bg-white/6",
        compact ? "justify-center" : "px-2",
      )}
    >
      <span className="sr-only">{t("sidebar.account")}</span>
      <Avatar name={name} initials={initial} />
      {!compact && (
        <>
          <span className="min-w-0 flex-1">
            <span className="block truncate text-sm font-semibold">{name}</span>
            <span className="block truncate text-xs text-subtle">{user?.email}</span>
          </span>
          <ChevronsUpDown className="size-3.5 text-subtle" />
        </>
      )}
    </button>
  );

  // Opens upwards, since the sidebar places the button at its foot. The tick marks the language in
  // use; the theme is a single switch, ticked when dark.
  return (
    <Menu trigger={trigger} side="top" align="start">
      <MenuGroup label={t("sidebar.language")}>
        {LANGUAGES.map(({ value, label }) => (
          <MenuItem
            key={value}
            icon={Languages}
            checked={value === language}
            onClick={() => setLanguage(value)}
          >
            {label}
          </MenuItem>
        ))}
      </MenuGroup>
      <MenuSeparator />
      <MenuItem icon={Moon} checked={theme === "dark"} onClick={toggleTheme}>
        {t("sidebar.darkTheme")}
      </MenuItem>
      <MenuSeparator />
      <MenuItem icon={LogOut} onClick={() => dispatch(logout())}>
        {t("sidebar.signOut")}
      </MenuItem>
    </Menu>
  );
}
