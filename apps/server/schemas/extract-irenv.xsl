<?xml version="1.0" encoding="UTF-8"?>
<!-- Writes the IRenvelope of an RTI message, or one that stands alone, as a document of its own. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="xml" encoding="UTF-8"/>
  <xsl:template match="/">
    <xsl:copy-of
      select="*[local-name() = 'IRenvelope'] | */*[local-name() = 'Body']/*[local-name() = 'IRenvelope']"
    />
  </xsl:template>
</xsl:stylesheet>
