<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own writing of HMRC's business rules for RTI messages. It is not HMRC's stylesheet.

  What the rules of the FPS and the EPS have in common. They run over a copy of the message without its
  namespaces, which differ by year. Each template checks the element that it matches, and writes an element
  "broken" for each rule that it breaks. Numbers of four digits are HMRC's. A number that begins with QV is this
  project's own: it stands for several of HMRC's that aren't known one by one.

  The tax year's own file gives the variables "namespace" and "startYear". A comparison with a missing day is
  false: not(day <= other) is broken without the day, and day > other isn't.
-->
<xsl:stylesheet
  version="1.0"
  xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
  xmlns:date="http://exslt.org/dates-and-times"
  xmlns:exsl="http://exslt.org/common"
  xmlns:func="http://exslt.org/functions"
  xmlns:rti="urn:quorvex:rti"
  extension-element-prefixes="date exsl func"
  exclude-result-prefixes="rti"
>
  <xsl:output method="xml" encoding="UTF-8"/>

  <!-- London's day. A stylesheet processor's own date needs TZ=Europe/London. -->
  <xsl:param name="today" select="substring(date:date(), 1, 10)"/>
  <xsl:variable name="inThirtyDays" select="date:add($today, 'P30D')"/>

  <xsl:template match="/">
    <xsl:variable name="copy">
      <xsl:apply-templates select="*" mode="copy"/>
    </xsl:variable>
    <xsl:variable name="broken">
      <!-- The schema refuses a message of another year. -->
      <xsl:if test="*/*/*[local-name() = 'IRenvelope' and namespace-uri() = $namespace]">
        <xsl:apply-templates select="exsl:node-set($copy)/GovTalkMessage/Body/IRenvelope" mode="rules"/>
      </xsl:if>
    </xsl:variable>
    <ErrorResponse xmlns="http://www.govtalk.gov.uk/CM/errorresponse" SchemaVersion="2.0">
      <xsl:for-each select="exsl:node-set($broken)/broken">
        <Error>
          <RaisedBy>Department</RaisedBy>
          <Number><xsl:value-of select="@rule"/></Number>
          <Type>business</Type>
          <Text><xsl:value-of select="normalize-space()"/></Text>
          <Location><xsl:value-of select="@at"/></Location>
        </Error>
      </xsl:for-each>
    </ErrorResponse>
  </xsl:template>

  <xsl:template match="*" mode="copy">
    <xsl:element name="{local-name()}">
      <xsl:copy-of select="@*"/>
      <xsl:apply-templates mode="copy"/>
    </xsl:element>
  </xsl:template>

  <!-- Elements without a rule, and the content of those with one. -->
  <xsl:template match="*" mode="rules" name="content">
    <xsl:apply-templates select="*" mode="rules"/>
  </xsl:template>

  <!-- Where a node is: /GovTalkMessage[1]/Body[1]/... -->
  <func:function name="rti:path">
    <xsl:param name="node"/>
    <xsl:variable name="steps">
      <xsl:for-each select="$node[1]/ancestor-or-self::*">
        <xsl:variable name="name" select="name()"/>
        <xsl:value-of
          select="concat('/', $name, '[', count(preceding-sibling::*[name() = $name]) + 1, ']')"
        />
      </xsl:for-each>
    </xsl:variable>
    <func:result select="string($steps)"/>
  </func:function>

  <!-- A day as a number, so that days can be compared; no number for none. -->
  <func:function name="rti:day">
    <xsl:param name="day"/>
    <func:result select="number(translate($day, '-', ''))"/>
  </func:function>

  <!-- Whether the first digit of a UTR is the check digit of the other nine. -->
  <func:function name="rti:isUtr">
    <xsl:param name="utr"/>
    <xsl:variable
      name="check"
      select="11 - (6 * substring($utr, 2, 1) + 7 * substring($utr, 3, 1) + 8 * substring($utr, 4, 1)
        + 9 * substring($utr, 5, 1) + 10 * substring($utr, 6, 1) + 5 * substring($utr, 7, 1)
        + 4 * substring($utr, 8, 1) + 3 * substring($utr, 9, 1) + 2 * substring($utr, 10, 1)) mod 11"
    />
    <func:result select="substring($utr, 1, 1) = $check - 9 * ($check &gt; 9)"/>
  </func:function>

  <xsl:template match="IRheader" mode="rules">
    <xsl:if test="not(Keys/Key)">
      <broken rule="5004" at="{rti:path(.)}">The header needs the employer's references as keys</broken>
    </xsl:if>
    <xsl:for-each select="Keys/Key">
      <xsl:if
        test="not(/GovTalkMessage/GovTalkDetails/Keys/Key[@Type = current()/@Type and . = current()])"
      >
        <broken rule="5005" at="{rti:path(.)}"
          >The keys of the header and of the envelope must be the same</broken>
      </xsl:if>
    </xsl:for-each>
  </xsl:template>

  <xsl:template match="EmpRefs" mode="rules">
    <xsl:variable name="keys" select="../../IRheader/Keys/Key"/>
    <xsl:if test="not(OfficeNo = $keys[@Type = 'TaxOfficeNumber'])">
      <broken rule="7821" at="{rti:path(OfficeNo)}"
        >The tax office number must be the one of the header</broken>
    </xsl:if>
    <xsl:if test="not(PayeRef = $keys[@Type = 'TaxOfficeReference'])">
      <broken rule="7822" at="{rti:path(PayeRef)}"
        >The PAYE reference must be the one of the header</broken>
    </xsl:if>
    <xsl:for-each select="(SAUTR | COTAXRef)[not(rti:isUtr(.))]">
      <broken rule="7882" at="{rti:path(.)}">The UTR's check digit is wrong</broken>
    </xsl:for-each>
    <xsl:if test="SAUTR and COTAXRef">
      <broken rule="7952" at="{rti:path(SAUTR)}"
        >An employer reports one UTR: of Self Assessment or of Corporation Tax</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="RelatedTaxYear" mode="rules">
    <xsl:variable name="ownYear" select="2000 + substring-before(., '-')"/>
    <xsl:variable name="periodEnd" select="rti:day(../../IRheader/PeriodEnd)"/>
    <xsl:if test=". != concat(substring($startYear, 3), '-', substring($startYear + 1, 3))">
      <broken rule="7889" at="{rti:path(.)}">The tax year must be the one of the message's schema</broken>
    </xsl:if>
    <xsl:if
      test="not($periodEnd &gt;= $ownYear * 10000 + 406 and $periodEnd &lt;= ($ownYear + 1) * 10000 + 405)"
    >
      <broken rule="7844" at="{rti:path(.)}"
        >The header's period end must lie in the tax year of the submission</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="FinalSubmission" mode="rules">
    <xsl:if test="BecauseSchemeCeased and not(DateSchemeCeased)">
      <broken rule="7875" at="{rti:path(BecauseSchemeCeased)}"
        >A scheme that has ceased is reported with its date</broken>
    </xsl:if>
    <xsl:if test="rti:day(DateSchemeCeased) &gt; rti:day($today)">
      <broken rule="7876" at="{rti:path(DateSchemeCeased)}"
        >The date on which the scheme ceased can't be in the future</broken>
    </xsl:if>
    <xsl:if test="not(*)">
      <broken rule="7933" at="{rti:path(.)}"
        >A final submission needs its reason: the end of the scheme or of the year</broken>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
