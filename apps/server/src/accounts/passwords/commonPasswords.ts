/** Common passwords in lower case. Only those that meet the minimum length are needed. */

const BASE_WORDS = `
password passw0rd p@ssword p@ssw0rd qwerty qwertyuiop qwertyui asdfgh asdfghjkl zxcvbnm letmein
welcome admin administrator iloveyou monkey dragon football baseball sunshine princess master
shadow superman batman michael charlie trustno1 starwars whatever freedom liverpool chelsea
arsenal manchester london england computer internet secret changeme default payroll quorvex
company business summer winter autumn spring january february september october november
december hello helloworld abc abcdef abcdefgh login user guest test testing access mustang
jordan jennifer hunter ranger soccer hockey killer pepper ginger buster thomas robert daniel
andrew jessica ashley matthew joshua tigger cookie banana chocolate flower lovely angel qazwsx
1qaz2wsx zaq12wsx 1q2w3e4r 1q2w3e4r5t 1q2w3e4r5t6y q1w2e3r4 a1b2c3d4`;

/**
 * Joined to each base word without a separator, so "football" and "2024" give "football2024".
 */
const ENDINGS = `
1 12 123 1234 12345 123456 1234567 12345678 ! 1! 123! !! 01 007 69 99 2020 2021 2022 2023 2024
2025 2026 2027 @123 #1`;

/**
 * Added without the length filter. The shortest entries here have twelve characters.
 */
const OTHERS = `
123456789012 1234567890123 12345678901234 123456789123 123123123123 111111111111 000000000000
121212121212 987654321098 098765432109 112233445566 abcdefghijkl abcdefghijklm abc123abc123
qwertyqwerty passwordpassword iloveyouiloveyou aaaaaaaaaaaa qwertyuiopasdfghjkl
correcthorsebatterystaple`;

function words(text: string): string[] {
  // The lists begin with a line break, so without `trim` the first word would be empty and every
  // ending would count as a password by itself.
  return text.trim().split(/\s+/u);
}

/** Every base word alone, with each ending, and written twice. */
export function commonPasswords(minLength: number): ReadonlySet<string> {
  // The empty ending keeps the bare word in the list.
  const endings = ["", ...words(ENDINGS)];
  const built = words(BASE_WORDS).flatMap((word) => [
    ...endings.map((ending) => word + ending),
    word + word,
  ]);
  // With a minimum of 12, "monkey" contributes "monkey123456" and "monkeymonkey", while
  // "monkey2024" with its ten characters is dropped. The set also absorbs overlaps such as
  // "passwordpassword", which is both built and listed.
  return new Set([...built.filter(({ length }) => length >= minLength), ...words(OTHERS)]);
}
