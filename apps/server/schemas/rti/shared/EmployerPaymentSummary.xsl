<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own writing of HMRC's business rules for the Employer Payment Summary. It is not HMRC's
  stylesheet. The tax years share it: a rule about an item is silent in the years that haven't the item.
-->
<xsl:stylesheet
  version="1.0"
  xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
  xmlns:date="http://exslt.org/dates-and-times"
  xmlns:rti="urn:quorvex:rti"
  extension-element-prefixes="date"
  exclude-result-prefixes="rti"
>
  <xsl:include href="rules.xsl"/>

  <!-- The last year in which an Employment Allowance claim names the sectors of state aid. -->
  <xsl:variable name="asksForStateAid" select="$startYear &lt;= 2025"/>

  <xsl:template match="EmployerPaymentSummary" mode="rules">
    <xsl:variable name="class" select="/GovTalkMessage/Header/MessageDetails/Class"/>
    <xsl:if test="not($class = 'HMRC-PAYE-RTI-EPS' or $class = 'HMRC-PAYE-RTI-EPS-TIL')">
      <broken rule="7838" at="{rti:path(.)}">The envelope's class isn't that of an EPS</broken>
    </xsl:if>
    <xsl:if test="not(*[not(self::EmpRefs or self::RelatedTaxYear)])">
      <broken rule="7913" at="{rti:path(.)}">The summary reports nothing</broken>
    </xsl:if>
    <xsl:call-template name="content"/>
  </xsl:template>

  <xsl:template match="NoPaymentDates" mode="rules">
    <xsl:if test="not(rti:day(From) &lt; rti:day(To))">
      <broken rule="7869" at="{rti:path(From)}"
        >The period without payments must begin before it ends</broken>
    </xsl:if>
    <xsl:if test="not(rti:day(From) &lt;= rti:day($today))">
      <broken rule="7910" at="{rti:path(From)}"
        >A period without payments can't begin in the future</broken>
    </xsl:if>
    <xsl:if test="not(rti:day(date:add(string(To), '-P1M')) &lt; rti:day($today))">
      <broken rule="7911" at="{rti:path(To)}"
        >A period without payments can't go beyond the current tax month</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="PeriodOfInactivity" mode="rules">
    <!-- Up to the 5th, the next tax month begins in this calendar month. -->
    <xsl:variable name="nextTaxMonth" select="date:add(date:add($today, '-P5D'), 'P1M')"/>
    <xsl:if test="not(rti:day(To) &lt;= rti:day(date:add(string(From), 'P12M')))">
      <broken rule="7871" at="{rti:path(.)}">A period of inactivity has at most 12 months</broken>
    </xsl:if>
    <xsl:if test="not(rti:day(From) &lt; rti:day(To))">
      <broken rule="7872" at="{rti:path(From)}"
        >The period of inactivity must begin before it ends</broken>
    </xsl:if>
    <xsl:if test="substring(From, 1, 7) != substring($nextTaxMonth, 1, 7)">
      <broken rule="7873" at="{rti:path(From)}"
        >A period of inactivity begins with the next tax month</broken>
    </xsl:if>
    <xsl:if test="not(rti:day(To) &gt; rti:day($today))">
      <broken rule="7874" at="{rti:path(To)}">A period of inactivity ends in the future</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="EmpAllceInd" mode="rules">
    <xsl:if test="$asksForStateAid and . = 'yes' and not(../DeMinimisStateAid)">
      <broken rule="7940" at="{rti:path(.)}"
        >A claim for the Employment Allowance needs the sectors of state aid</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="DeMinimisStateAid" mode="rules">
    <xsl:if test="not(*)">
      <broken rule="7941" at="{rti:path(.)}"
        >State aid needs at least one sector, or that the rules don't apply</broken>
    </xsl:if>
    <xsl:if test="not(../EmpAllceInd = 'yes')">
      <broken rule="7942" at="{rti:path(.)}"
        >State aid is reported with a claim for the Employment Allowance only</broken>
    </xsl:if>
    <xsl:if test="NA and Agri">
      <broken rule="7947" at="{rti:path(NA)}"
        >State aid rules that don't apply can't stand beside agriculture</broken>
    </xsl:if>
    <xsl:if test="NA and FisheriesAqua">
      <broken rule="7948" at="{rti:path(NA)}"
        >State aid rules that don't apply can't stand beside fisheries and aquaculture</broken>
    </xsl:if>
    <xsl:if test="NA and RoadTrans">
      <broken rule="7949" at="{rti:path(NA)}"
        >State aid rules that don't apply can't stand beside road transport</broken>
    </xsl:if>
    <xsl:if test="NA and Indust">
      <broken rule="7950" at="{rti:path(NA)}"
        >State aid rules that don't apply can't stand beside industry</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="RecoverableAmountsYTD" mode="rules">
    <xsl:if test="not(*[not(self::TaxMonth)])">
      <broken rule="7912" at="{rti:path(.)}"
        >Recoverable amounts without an amount can't be reported</broken>
    </xsl:if>
    <xsl:if test="CISDeductionsSuffered &gt; 0 and not(../EmpRefs/COTAXRef)">
      <broken rule="7953" at="{rti:path(CISDeductionsSuffered)}"
        >CIS deductions suffered need the Corporation Tax reference</broken>
    </xsl:if>
    <xsl:apply-templates select="TaxMonth" mode="rules"/>
  </xsl:template>

  <!--
    A month's amounts are taken from a month before it begins until the 19th after it ends; those of month 12
    without an end. Months 1 to 12 have the rules 7918 to 7929.
  -->
  <xsl:template match="RecoverableAmountsYTD/TaxMonth[. &gt;= 1 and . &lt;= 12]" mode="rules">
    <xsl:variable name="monthsOn" select="concat('P', . - 1, 'M')"/>
    <xsl:variable name="opens" select="date:add(concat($startYear, '-03-06'), $monthsOn)"/>
    <xsl:variable name="closes" select="date:add(concat($startYear, '-05-19'), $monthsOn)"/>
    <xsl:if
      test="rti:day($today) &lt; rti:day($opens) or (. != 12 and rti:day($today) &gt; rti:day($closes))"
    >
      <broken rule="{7917 + .}" at="{rti:path(.)}"
        >Amounts of this tax month are taken from <xsl:value-of select="$opens"/><xsl:if
          test=". != 12"
        > to <xsl:value-of select="$closes"/></xsl:if> only</broken>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
