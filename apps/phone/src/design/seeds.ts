/** What the design build's fields start with. They are empty in every other build. */
export const seedFields =
  process.env.EXPO_PUBLIC_DESIGN === "1"
    ? {
        email: "amelia@design.example",
        password: "only-for-the-design-build",
        inviteCode: "K7QM-2XPD-9RTA",
      }
    : { email: "", password: "", inviteCode: "" };
