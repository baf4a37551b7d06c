/** Every component in its states, at `/gallery?page=NAME`. For development only, so its sample texts aren't translated. */
import { useLocalSearchParams } from "expo-router";
import { AppearanceScreen } from "../appearance/AppearanceScreen";
import { CodesPage } from "./CodesPage";
import { ControlsPage } from "./ControlsPage";
import { HomePage, ListPage, StatesPage } from "./DisplayPages";
import { SessionPage } from "./SessionPage";

const PAGES = {
  home: HomePage,
  controls: ControlsPage,
  codes: CodesPage,
  states: StatesPage,
  list: ListPage,
  session: SessionPage,
  appearance: AppearanceScreen,
};

export function Gallery() {
  const { page = "home" } = useLocalSearchParams<{ page?: keyof typeof PAGES }>();
  const Page = PAGES[page] ?? HomePage;
  return <Page />;
}
