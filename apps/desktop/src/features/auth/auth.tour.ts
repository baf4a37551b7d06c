/*
 * Describes the sign-in and registration screens as a list of named stops, with a route for each
 * and, where needed, stored data, allowed errors or actions that bring the screen into the wanted
 * state. Actions find nearly all controls by their text in the language they are given, so one
 * stop serves more than one language. The two helpers build on each other: the details step is
 * reached by passing through the person step first.
 */
import { PASSWORD } from "../../../test/accounts.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

async function toPersonStep(app: ClientWindow, language: Language, type: "agent" | "employer") {
  const t = texts[language];
  await app.field(t(`register.types.${type}`)).check();
  await app.button(t("common.next")).click();
}

async function toDetailsStep(app: ClientWindow, language: Language, type: "agent" | "employer") {
  const t = texts[language];
  await toPersonStep(app, language, type);
  await app.choose(t("register.form.labels.title"), "Mrs");
  await app.enter({
    [t("register.form.labels.name")]: "Ayla",
    [t("register.form.labels.surname")]: "Demir",
    [t("register.form.labels.companyEmail")]: `ayla.${language}@demir.example`,
    [t("register.form.labels.password")]: PASSWORD,
    [t("register.form.labels.passwordAgain")]: PASSWORD,
  });
  await app.button(t("common.next")).click();
}

const login = { route: "/login", as: "visitor" } as const;
const register = { route: "/register", as: "visitor" } as const;

export const stops: Stop[] = [
  { ...login, name: "login" },
  {
    ...login,
    name: "login-refused",
    async act(app, language) {
      const t = texts[language];
      await app.enter({
        [t("login.email")]: "nobody@hill.example",
        [t("login.password")]: "wrong",
      });
      await app.button(t("login.submit")).click();
    },
  },
  {
    ...login,
    name: "login-session-ended",
    storage: { user: '{"_id":"1"}', token: `x.${btoa('{"exp":1}')}.x` },
    allow: [/^401 GET .*authcontrol/u],
  },
  {
    ...login,
    name: "forgot-password",
    act: (app, language) => app.button(texts[language]("login.forgot.link")).click(),
  },
  { ...register, name: "register-type" },
  {
    ...register,
    name: "register-person",
    async act(app, language) {
      await toPersonStep(app, language, "agent");
      // The helper has already pressed Next once; this second press comes while none of the
      // person's fields has been filled in.
      await app.button(texts[language]("common.next")).click();
      await app.field(texts[language]("register.form.labels.title")).click();
    },
  },
  { ...register, name: "register-agent", act: (app, lang) => toDetailsStep(app, lang, "agent") },
  {
    ...register,
    name: "register-employer",
    async act(app, language) {
      await toDetailsStep(app, language, "employer");
      // The pattern spells out the label in both languages instead of using `texts`, and `first()`
      // settles on one button if several match.
      await app
        .button(/^(More information|Daha fazla bilgi)$/u)
        .first()
        .click();
    },
  },
  {
    ...register,
    name: "check-email",
    async act(app, language) {
      const t = texts[language];
      await toDetailsStep(app, language, "employer");
      // The company name is the one field that `REQUIRED` lists for an employer, so the references
      // can stay empty here.
      await app.field(t("register.form.labels.companyName")).fill("Demir Textiles Ltd");
      await app.button(t("register.submit")).click();
    },
  },
  {
    name: "forced-password",
    route: "/modules",
    // `as` is not fixed here: the member must exist before the sign-in, whose result then opens
    // the route.
    prepare: async (desktop) => ({
      as: await desktop.system.signIn(await desktop.addMember("Nina", "Cole")),
    }),
  },
];
