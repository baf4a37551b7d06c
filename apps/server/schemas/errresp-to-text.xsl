<?xml version="1.0" encoding="UTF-8"?>
<!-- Writes each error of a GovTalk error response as a line: number, type, location and text, with tabs between. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="text" encoding="UTF-8"/>
  <xsl:template match="/">
    <xsl:for-each select="//*[local-name() = 'Error']">
      <xsl:value-of select="normalize-space(*[local-name() = 'Number'])"/>
      <xsl:text>&#9;</xsl:text>
      <xsl:value-of select="normalize-space(*[local-name() = 'Type'])"/>
      <xsl:text>&#9;</xsl:text>
      <xsl:value-of select="normalize-space(*[local-name() = 'Location'])"/>
      <xsl:text>&#9;</xsl:text>
      <xsl:value-of select="normalize-space(*[local-name() = 'Text'])"/>
      <xsl:text>&#10;</xsl:text>
    </xsl:for-each>
  </xsl:template>
</xsl:stylesheet>
