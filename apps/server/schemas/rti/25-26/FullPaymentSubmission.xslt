<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own writing of HMRC's business rules for the Full Payment Submission of 2025-26.
  It is not HMRC's stylesheet.
-->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:variable
    name="namespace"
    select="'http://www.govtalk.gov.uk/taxation/PAYE/RTI/FullPaymentSubmission/25-26/1'"
  />
  <xsl:variable name="startYear" select="2025"/>
  <xsl:include href="../shared/FullPaymentSubmission.xsl"/>
</xsl:stylesheet>
