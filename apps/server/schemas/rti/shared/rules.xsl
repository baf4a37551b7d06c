<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own reading of HMRC's published business rules for RTI messages. It is not HMRC's stylesheet.

  What the rules of the FPS and the EPS have in common. They run over a copy of the message without its
  namespaces, which differ by year, and write an element "broken" for each rule that the message breaks, with
  the rule's number and the place. Numbers of four digits are HMRC's. Where HMRC's number isn't known, or
  which of several stands for what, the number is this project's own and begins with QV.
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

  <xsl:template match="/">
    <xsl:variable name="copy">
      <xsl:apply-templates select="*" mode="copy"/>
    </xsl:variable>
    <xsl:variable
      name="envelope"
      select="exsl:node-set($copy)/GovTalkMessage/Body/IRenvelope"
    />
    <xsl:variable name="broken">
      <xsl:if test="namespace-uri(*/*/*[local-name() = 'IRenvelope']) != $namespace">
        <broken rule="QV01" at="{rti:path($envelope)}"
          >The message is not of the tax year that these rules are for</broken>
      </xsl:if>
      <xsl:apply-templates select="$envelope/*/EmpRefs" mode="rules"/>
      <xsl:apply-templates select="$envelope/*[not(self::IRheader)]" mode="rules"/>
      <xsl:apply-templates select="$envelope/*/FinalSubmission" mode="rules"/>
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

  <xsl:template match="EmpRefs" mode="rules">
    <xsl:variable name="refs" select="."/>
    <xsl:variable name="keys" select="../../IRheader/Keys/Key | /GovTalkMessage/GovTalkDetails/Keys/Key"/>
    <xsl:for-each select="$keys[@Type = 'TaxOfficeNumber'][. != $refs/OfficeNo]">
      <broken rule="7821" at="{rti:path(.)}"
        >The tax office number of the header must be the one of the employer's references</broken>
    </xsl:for-each>
    <xsl:for-each select="$keys[@Type = 'TaxOfficeReference'][. != $refs/PayeRef]">
      <broken rule="7822" at="{rti:path(.)}"
        >The PAYE reference of the header must be the one of the employer's references</broken>
    </xsl:for-each>
    <xsl:for-each select="(SAUTR | COTAXRef)[not(rti:isUtr(.))]">
      <broken rule="7882" at="{rti:path(.)}">The UTR's check digit is wrong</broken>
    </xsl:for-each>
  </xsl:template>

  <xsl:template match="FinalSubmission" mode="rules">
    <xsl:if test="rti:day(DateSchemeCeased) &gt; rti:day($today)">
      <broken rule="7876" at="{rti:path(DateSchemeCeased)}"
        >The date on which the scheme ceased can't be in the future</broken>
    </xsl:if>
    <!-- One of HMRC's 7875 and 7933. -->
    <xsl:if test="boolean(BecauseSchemeCeased) != boolean(DateSchemeCeased)">
      <broken rule="QV02" at="{rti:path(.)}"
        >A scheme that has ceased is reported with its date, and no other scheme has one</broken>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
