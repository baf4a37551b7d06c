import type * as DesignModule from "../design/installDesignData";

// The bundler replaces the variable and drops the dead branch, so other builds don't contain the canned data.
if (process.env.EXPO_PUBLIC_DESIGN === "1") {
  (require("../design/installDesignData") as typeof DesignModule).installDesignData();
}

export { RootLayout as default } from "../features/boot/RootLayout";
