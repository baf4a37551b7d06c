export const NO_ROBOTS = { index: false, follow: false };

/** For a page whose address may hold a token. */
export const TOKEN_PAGE = { robots: NO_ROBOTS, referrer: "no-referrer" } as const;
