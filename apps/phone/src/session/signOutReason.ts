/** A write that ends the session can lose its answer. The sign-in screen then says what may have happened. */
export type SignOutReason = "password" | "deletion";

let expected: SignOutReason | "expired" = "expired";

export const signOutReason = (): SignOutReason | "expired" => expected;

export function expectSignOut(reason: SignOutReason | "expired"): void {
  expected = reason;
}
