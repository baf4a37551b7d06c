/** The linter's rules, and which folder may import which. */
import { defineConfig, type OxlintOverride } from "oxlint";

/**
 * `regex` is tested against the import's text, and `group` holds globs in the style of .gitignore.
 * With `importNames`, only those names are refused and the rest of the module stays free.
 */
type Pattern = { message: string; importNames?: string[] } & (
  | { regex: string }
  | { group: string[] }
);

/**
 * If several overrides set this rule for a file, the last one replaces the others' patterns; they
 * don't add up. Each call must therefore pass the full list for its files, which is why the shared
 * patterns are repeated through `others`.
 */
function refuse(files: string, patterns: readonly Pattern[]): OxlintOverride {
  return {
    files: [files],
    rules: { "no-restricted-imports": ["error", { patterns: [...patterns] }] },
  };
}

/** Of this repository's packages, production code may import only the `allowed` ones. */
function onlyPackages(...allowed: string[]): Pattern {
  // The globs with "!" take the allowed packages out again, so they must follow the general ones.
  // Without arguments, all of the repository's packages are refused.
  return {
    group: ["@quorvex/*", "@quorvex/*/**", ...allowed.map((name) => `!@quorvex/${name}/**`)],
    message: "This folder may not import that package: see docs/architecture.md.",
  };
}

interface Layers {
  /** Lowest first. An entry imports only itself and those before it; one like "a,b" names equal folders. */
  order: readonly string[];
  /**
   * Used only in the message, to point to the document that explains the order.
   */
  readme: string;
  /** How an import gets from a file to the folder above `order`. */
  climb?: string;
  /**
   * Patterns that hold for each entry of the order, including the last.
   */
  others: readonly Pattern[];
}

/**
 * Any number of steps up, so that a file deep inside a folder is held to the same rule as one at
 * its top.
 */
const ANY_WAY_UP = String.raw`(\.\./)+`;

/**
 * Refuses the folders after `entry`. For "benefits,statutory" in `RULES`, `later` is "holiday,pay"
 * and the expression ends in (holiday|pay)/, so "../holiday/x.ts" is refused while "../money/x.ts"
 * passes.
 */
function layer(entry: string, { order, readme, climb = ANY_WAY_UP, others }: Layers): Pattern[] {
  // `entry` must be spelled exactly as in `order`. For an unknown one `indexOf` gives -1, the
  // slice starts at 0, and the whole order would be refused.
  const later = order.slice(order.indexOf(entry) + 1).join(",");
  // Nothing follows the last entry, so only the shared patterns remain.
  if (!later) return [...others];
  const regex = `^${climb}(${later.replaceAll(",", "|")})/`;
  const message = `A folder may import only from the folders before it: see ${readme}.`;
  return [{ regex, message }, ...others];
}

/**
 * An app is recognised by its name together with the folder below it. "../../../phone/src/x.ts" is
 * refused, while the server's own `phone` folder, reached as "../phone/x.ts", isn't mistaken for
 * the app.
 */
const FOR_APPS: readonly Pattern[] = [
  onlyPackages("contracts", "rules", "ui"),
  {
    regex: `^${ANY_WAY_UP}(admin-panel|desktop|phone|server|site)/(shell|src|test)/`,
    message: "Apps never import each other: see docs/architecture.md.",
  },
  {
    regex: `^${ANY_WAY_UP}(test|bench)/`,
    message: "Production code must not import test code.",
  },
];

/**
 * The commas serve twice: inside braces they make one glob for folders of equal rank, and `layer`
 * turns them into alternatives. Folders in one entry may import each other.
 */
const RULES: Layers = {
  order: [
    "calendar,hours,loans,money,ni,paye,pensions,rti,taxYear",
    "employment",
    "benefits,statutory",
    "holiday",
    "pay",
  ],
  readme: "docs/architecture.md",
  others: [onlyPackages("contracts")],
};

/** The way of an hours file. */
const HOURS_IMPORT: Layers = {
  order: ["cells", "words", "people", "beside", "rows", "columns", "period", "totals"],
  readme: "packages/rules/src/hoursImport/README.md",
  climb: String.raw`\.\./`,
  others: RULES.others,
};

const SLOW_HASHES = "Use platform/passwordHash.ts: elsewhere, hashes hold up every request.";

/**
 * Other names from the crypto module, such as `randomUUID`, stay allowed. The override for
 * platform/passwordHash.ts swaps these patterns for `FOR_APPS`, which makes it the one exception
 * in the server's production code.
 */
const HASHES: readonly Pattern[] = [
  { group: ["bcrypt"], message: SLOW_HASHES },
  // The default import holds them, too.
  {
    group: ["crypto", "node:crypto"],
    importNames: ["scrypt", "scryptSync", "default"],
    message: SLOW_HASHES,
  },
];

/**
 * A new folder must be entered here at its place in the order. Without an entry it gets only the
 * general override for apps, which knows neither the order nor `HASHES`.
 */
const SERVER: Layers = {
  order: [
    "platform",
    "records",
    "core",
    "accounts",
    "workforce",
    "hmrc",
    "payRuns",
    "documents",
    "office",
    "phone",
    "transfers",
    "admin",
    "operations",
    "processes",
  ],
  readme: "apps/server/README.md",
  others: [...FOR_APPS, ...HASHES],
};

/**
 * Shared by the admin panel and the desktop, so a change to the order affects both.
 */
const CLIENT: Layers = {
  order: ["shared", "features", "app"],
  readme: "docs/architecture.md",
  others: FOR_APPS,
};

/**
 * The wizard lies inside `features`, and its overrides replace the one for that folder;
 * `layer("features", CLIENT)` brings back the ban on importing from `app`. The climb is a single
 * step, so that "../employees/" means the wizard's own folder and "../../employees/", outside the
 * wizard, isn't refused.
 */
const PAY_RUN_WIZARD: Layers = {
  order: [
    "payment",
    "warnings",
    "run",
    "parts",
    "holiday",
    "statutory",
    "employees",
    "details",
    "review",
  ],
  readme: "apps/desktop/README.md",
  climb: String.raw`\.\./`,
  others: [
    {
      regex: String.raw`^\.\./[A-Z]`,
      message: "The steps may not import the component that holds them.",
    },
    ...layer("features", CLIENT),
  ],
};

/** Signs and names that are the same in English and Turkish. Every other text comes from `en.ts` and `tr.ts`. */
const WITHOUT_TRANSLATION = [
  "© Quorvex",
  ..."· : – — • → ✓ × | # + . ( ) ). [ ] “ ” +1 +2 £•••• pt IT SSP P45 P60 Auto-Paid".split(" "),
];

/**
 * The overrides run from general to special, because the last match wins for a rule. The general
 * one for apps must precede the server's layers, the password file must follow `platform`, and the
 * tests must come later still to lift the import rule. For `records`, depth decides: in
 * records/a/x.ts "../hmrc/" is a neighbour within `records` and passes, while "../../hmrc/" leaves
 * it and is refused. In records/x.ts a single "../" already leaves it, hence the two separate
 * climbs.
 */
export default defineConfig({
  options: { typeAware: true, reportUnusedDisableDirectives: "error" },
  plugins: [
    "typescript",
    "unicorn",
    "oxc",
    "import",
    "promise",
    "node",
    "vitest",
    "react",
    "jsx-a11y",
  ],
  jsPlugins: ["eslint-plugin-regexp"],
  categories: { correctness: "error", suspicious: "error" },
  rules: {
    "import/no-cycle": ["error", { ignoreTypes: false }],
    "typescript/no-deprecated": "error",
    "typescript/no-misused-promises": "error",
    "typescript/no-unsafe-argument": "error",
    "typescript/no-unsafe-assignment": "error",
    "typescript/no-unsafe-member-access": "error",
    "typescript/no-unsafe-return": "error",
    "typescript/only-throw-error": "error",
    "typescript/return-await": "error",
    "typescript/switch-exhaustiveness-check": "error",
    "eslint/no-underscore-dangle": "off",
    "import/no-named-as-default": "off",
    "import/no-named-as-default-member": "off",
    "import/no-unassigned-import": "off",
    "oxc/no-async-endpoint-handlers": "off",
    "oxc/no-this-in-exported-function": "off",
    "typescript/consistent-return": "off",
    "unicorn/consistent-function-scoping": "off",
    "typescript/no-unsafe-class-instance-assignment": "off",
    "typescript/no-unsafe-type-assertion": "off",
    "vitest/require-mock-type-parameters": "off",
    "react/rules-of-hooks": "error",
    "react/exhaustive-deps": "error",
    "react/react-in-jsx-scope": "off",
    "vitest/no-standalone-expect": [
      "error",
      { additionalTestBlockFunctions: ["test", "test.for"] },
    ],
  },
  overrides: [
    refuse("packages/contracts/src/**", [onlyPackages()]),
    refuse("packages/ui/src/**", [onlyPackages()]),
    refuse("packages/rules/src/**", RULES.others),
    ...RULES.order.map((entry) => refuse(`packages/rules/src/{${entry}}/**`, layer(entry, RULES))),
    ...HOURS_IMPORT.order.map((entry) =>
      refuse(`packages/rules/src/hoursImport/${entry}/**`, layer(entry, HOURS_IMPORT)),
    ),
    refuse("apps/*/{shell,src}/**", FOR_APPS),
    ...SERVER.order.map((entry) => refuse(`apps/server/src/${entry}/**`, layer(entry, SERVER))),
    refuse(
      "apps/server/src/platform/passwordHash.ts",
      layer("platform", { ...SERVER, others: FOR_APPS }),
    ),
    // The folders in `records` have the same names as those beside it.
    refuse("apps/server/src/records/*", layer("records", { ...SERVER, climb: String.raw`\.\./` })),
    refuse(
      "apps/server/src/records/*/**",
      layer("records", { ...SERVER, climb: String.raw`(\.\./){2,}` }),
    ),
    ...CLIENT.order.map((entry) =>
      refuse(`apps/{admin-panel,desktop}/src/${entry}/**`, layer(entry, CLIENT)),
    ),
    ...PAY_RUN_WIZARD.order.map((entry) =>
      refuse(`apps/desktop/src/features/payRunWizard/${entry}/**`, layer(entry, PAY_RUN_WIZARD)),
    ),
    {
      // Anybody can send them a text, and everybody waits while it is read.
      files: ["apps/server/**", "packages/rules/**"],
      rules: { "regexp/no-super-linear-backtracking": "error" },
    },
    {
      files: ["**/*.cjs"],
      rules: {
        "typescript/no-unsafe-assignment": "off",
        "typescript/no-unsafe-member-access": "off",
      },
    },
    {
      files: ["apps/phone/**"],
      rules: {
        "jsx-a11y/prefer-tag-over-role": "off",
        "jsx-a11y/role-has-required-aria-props": "off",
      },
    },
    {
      files: ["**/*.test.ts", "**/*.test.tsx", "**/testing/**", "**/test/**", "**/bench/**"],
      rules: {
        "typescript/no-unsafe-argument": "off",
        "typescript/no-unsafe-assignment": "off",
        "typescript/no-unsafe-member-access": "off",
        "typescript/no-unsafe-return": "off",
        "no-restricted-imports": "off",
        "regexp/no-super-linear-backtracking": "off",
      },
    },
    {
      files: ["apps/phone/src/**"],
      rules: { "react/jsx-no-literals": ["error", { allowedStrings: WITHOUT_TRANSLATION }] },
    },
    {
      files: ["apps/desktop/src/**"],
      rules: {
        "react/jsx-no-literals": [
          "error",
          {
            allowedStrings: WITHOUT_TRANSLATION,
            restrictedAttributes: ["aria-label", "description", "help", "label", "title"],
          },
        ],
      },
    },
    { files: ["apps/phone/src/features/gallery/**"], rules: { "react/jsx-no-literals": "off" } },
    { files: ["**/*.tour.ts"], rules: { "no-restricted-imports": "off" } },
  ],
  ignorePatterns: ["**/dist", "**/out", "**/.next"],
});
