/*
 * Loads the tax year whose id is in the route and hands it to the editor, with a way to fetch it
 * again and a way back to the list.
 */
import { DataView } from "@quorvex/ui/DataView";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { useNavigate, useParams } from "react-router";
import { viewOf } from "../../shared/api/failure.ts";
import { useGetTaxYearQuery } from "./taxConfigApi.ts";
import { TaxYearEditor } from "./TaxYearEditor.tsx";

export default function TaxConfigEditorPage() {
  const { id = "" } = useParams();
  const navigate = useNavigate();
  // A cached copy may be out of date, so opening the page fetches again.
  const document = useGetTaxYearQuery(id, { refetchOnMountOrArgChange: true });
  const back = { label: "Back", onClick: () => navigate("/tax-years") };
  // The editor brings its own header. Until there is data this one stands in, so Back also works
  // when loading fails.
  return (
    <Page>
      {!document.data && <PageHeader back={back} title="Tax Year" />}
      <DataView {...viewOf(document)}>
        {(fetched) => (
          <TaxYearEditor
            fetched={fetched}
            fetchAgain={() => document.refetch().unwrap()}
            back={back}
          />
        )}
      </DataView>
    </Page>
  );
}
