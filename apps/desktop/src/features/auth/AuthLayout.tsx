/*
 * Draws the window around the pages before sign-in: a side panel on wide windows, and a main
 * column with language, theme and the page's own content. The heading, rendered among that
 * content, moves the focus when it mounts and publishes the page name for reading out. It looks
 * for the form through the enclosing main element, so it relies on being placed inside the layout.
 */
import { IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { firstField } from "@quorvex/ui/formState.ts";
import { Logo } from "@quorvex/ui/Logo";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { Check, Moon, Sun } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { openPageName } from "../../shared/components/PageAnnouncer.tsx";
import { useLanguage, useT } from "../../shared/i18n/language.tsx";
import { LANGUAGES } from "../../shared/i18n/languages.ts";
import { WindowFrame } from "../../shared/shell/WindowFrame.tsx";
import { useTheme } from "../../shared/theme/theme.tsx";
import { texts } from "./texts.ts";

/** The frame of the pages that a person sees before signing in. */
export function AuthLayout({ wide, children }: { wide?: boolean; children: ReactNode }) {
  const t = useT(texts);
  const { language, setLanguage } = useLanguage();
  const { theme, toggleTheme } = useTheme();

  // The side panel carries the dark class in both themes. It appears from the lg width on; below
  // that, the logo in the main column stands in for it. The theme button shows the icon and label
  // of the theme that a click leads to, not of the current one.
  return (
    <WindowFrame>
      <aside className="dark hidden w-[38%] max-w-xl flex-col px-12 pt-5 pb-14 text-ink lg:flex">
        <Logo className="text-xl" />
        <p className="mt-auto max-w-sm text-4xl leading-[1.15] font-bold tracking-tight text-balance">
          {t("auth.headline")}
        </p>
        <ul className="mt-8 max-w-sm divide-y border-t">
          {t("auth.points").map((point) => (
            <li key={point} className="flex gap-3 py-3.5 text-muted">
              <Check className="mt-0.5 text-accent-ink" />
              {point}
            </li>
          ))}
        </ul>
      </aside>
      <main className="relative m-2 mt-0 flex min-w-0 flex-1 flex-col overflow-y-auto rounded-xl bg-surface">
        <div className="flex items-center gap-1 p-4">
          <Logo className="lg:hidden" />
          <SegmentedControl
            label={t("auth.language")}
            options={LANGUAGES}
            value={language}
            onChange={setLanguage}
            size="sm"
            className="ml-auto"
          />
          <IconButton
            label={t(theme === "dark" ? "auth.lightTheme" : "auth.darkTheme")}
            icon={theme === "dark" ? Sun : Moon}
            size="sm"
            onClick={toggleTheme}
          />
        </div>
        <div
          className={cn(
            "m-auto flex w-full flex-col gap-6 px-6 pb-14",
            // One height for every step of a form, where it fits, so that its heading stays in place.
            wide ? "max-w-xl [@media(height>=760px)]:min-h-140" : "max-w-104",
          )}
        >
          {children}
        </div>
      </main>
    </WindowFrame>
  );
}

interface HeadingProps {
  title: string;
  /** The current step of a form with several. */
  step?: string;
  children?: ReactNode;
}

/** Each page before the sign-in has one. The link that led here has gone, so the new page takes the focus and is read out. */
export function AuthHeading({ title, step, children }: HeadingProps) {
  const heading = useRef<HTMLHeadingElement>(null);
  // The empty dependency list ties this to mounting: a new step or language changes the title but
  // must not pull the focus away from where the person is.
  useEffect(() => {
    // Effects run after the whole page is in the DOM, so a form that follows the heading is
    // already there to be found.
    const form = heading.current?.closest("main")?.querySelector("form");
    // Without a form, or without a field to focus in it, the heading itself takes the focus. Its
    // tabIndex of -1 allows that from code while keeping it out of the Tab order.
    ((form && firstField(form)) ?? heading.current)?.focus();
  }, []);
  // Kept apart from the focus effect because it has to follow title and step. "Create your
  // account" at step "Details" gives "Create your account: Details". The cleanup empties the name
  // before each change and on leaving, so no old page name stays behind.
  useEffect(() => {
    openPageName.set(step ? `${title}: ${step}` : title);
    return () => openPageName.set("");
  }, [title, step]);
  return (
    <div>
      <h1 ref={heading} tabIndex={-1} className="text-2xl font-bold tracking-tight outline-none">
        {title}
      </h1>
      <p className="mt-1.5 text-muted">{children}</p>
    </div>
  );
}
