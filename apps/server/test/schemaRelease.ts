/** A small schema set to upload: it accepts any body, and its one rule always fails. */
import type { SubmissionElement } from "@quorvex/rules/rti/schemaNamespace";

export const UPLOADED_RULE = "The uploaded rule ran";

export function schemaRelease(element: SubmissionElement, taxYear: string) {
  const namespace = `http://www.govtalk.gov.uk/taxation/PAYE/RTI/${element}/${taxYear}/1`;
  return {
    xsd: `<xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema" targetNamespace="${namespace}">
      <xs:element name="IRenvelope"/>
    </xs:schema>`,
    xslt: `<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform" xmlns:m="${namespace}">
      <xsl:template match="/"><r><Error><Number>4242</Number><Text>${UPLOADED_RULE}</Text></Error></r></xsl:template>
    </xsl:stylesheet>`,
  };
}
