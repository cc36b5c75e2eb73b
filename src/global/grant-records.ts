/**
 * Who lent which right. A grant waits with the sale of goods for which it was lent, or under its kind of business, and goes
 * to the store once the document is saved. A failure here is logged and stops nobody's sale.
 */

import { toJson } from '@/backend/contract';
import { SALES_RECORDS } from '@/backend/contract/classes';
import type { GrantPermissionGroup, GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { nodeAjax } from '@/core/calls/backend';
import { runIfOffered } from '@/core/screen/operations';

declare module '@/core/screen/operations' {
  interface Operations {
    /** The grants of the sale at hand, or the business type under which they wait. */
    checkSalesGrantPermissionsRecord(): GrantPermissionRecord[] | string;
  }
}

/** Grants that wait for their document, by business type; those of a held sale by its number. */
export const thirdPartyAuthorizationMap = new Map<string, GrantPermissionRecord[]>();

/** A new grant of the same right takes the place of the earlier one. */
const singleAuthorizationList = new Set([
  'memberAdd',
  'o2oRefund',
  'discMemberRefundOneType',
  'cancelSendHome',
  'deductionTicket',
  'exchangeGoodsToken',
  'groupVerify',
  'groupVerifyCanel',
  'groupVerifyRefund',
  'membercreditOpenAuth',
  'hideTempOrder',
  'delTempOrder',
  'cancelSettlSales',
  'serviceCardReturn',
  'serviceCardRevoke',
  'serviceCardTransfer',
  'serviceCardUse',
  'serviceChangePreserve',
]);

/** Grants that add up under one business type; with `begins` the right begins a new business. */
const moreAuthorizationMap: Record<string, { businessType: string; begins?: true }> = {
  refundSuperMember: { businessType: 'refundSuperMember', begins: true },
  modRefundSuperMemberMoney: { businessType: 'refundSuperMember' },
  goodsRefundNotNo: { businessType: 'refund', begins: true },
  refundBilldiscBillType: { businessType: 'refund' },
  refundBilldiscGoodsType: { businessType: 'refund' },
  goodsRefundAll: { businessType: 'refund', begins: true },
  goodsRefundPart: { businessType: 'refund', begins: true },
  queryServicePromotion: { businessType: 'service' },
  billdiscGoodsTypeService: { businessType: 'service' },
  billdiscBillTypeService: { businessType: 'service' },
  serviceSalsesSale: { businessType: 'service', begins: true },
  modRefundMemberCardMoney: { businessType: 'discMemberRefundAllType' },
  discMemberRefundAllType: { businessType: 'discMemberRefundAllType' },
};

/** Grants that belong to the sale at hand, whatever kind it is. */
const shareAuthorizationList = new Set([
  'billdiscGoodsType',
  'customerBilldiscBillType',
  'billdiscBillType',
  'billdiscMainWayGoodsType',
  'giveAway',
  'queryPromotion',
  'settlementSales',
  'delGoodsList',
  'skipSelectPromotion',
  'clearGoodsList',
  'singleDeposit',
  'smgOrderAuth',
  'zeroDiscBillType',
]);

/** Files a grant; one that belongs to no document is written at once. */
export function checkAddSalesGrantPermissionsRecord(grant: GrantPermissionRecord): void {
  const token = grant.grantType;
  attempt(token, () => {
    const more = moreAuthorizationMap[token];
    if (singleAuthorizationList.has(token)) thirdPartyAuthorizationMap.set(token, [grant]);
    else if (more) {
      if (more.begins) thirdPartyAuthorizationMap.delete(more.businessType);
      addTo(more.businessType, grant);
    } else if (shareAuthorizationList.has(token)) addToSale(grant);
    else fileAlone(grant);
  });
}

/** It belongs to no document. */
export function fileAlone(grant: GrantPermissionRecord): void {
  const { grantType: businessType } = grant;
  attempt(businessType, () => write({ businessType, recordList: [grant] }));
}

function addTo(businessType: string, grant: GrantPermissionRecord): void {
  const waiting = thirdPartyAuthorizationMap.get(businessType) ?? [];
  thirdPartyAuthorizationMap.set(businessType, [...waiting, grant]);
}

function addToSale(grant: GrantPermissionRecord): void {
  const place = runIfOffered('checkSalesGrantPermissionsRecord');
  if (!place) throw new Error('no sale to which the grant belongs');
  if (typeof place === 'string') addTo(place, grant);
  else place.push(grant);
}

/** The grants that wait for a document of this business, and those that its sale has with it. */
export const grantsFor = (
  businessType: string,
  ofSale: readonly GrantPermissionRecord[] = [],
): GrantPermissionRecord[] => [...(thirdPartyAuthorizationMap.get(businessType) ?? []), ...ofSale];

/** Writes the given grants alone: those that wait by now may belong to the next document. It isn't tried twice. */
export function writeGrants(
  businessType: string,
  businessNo: string,
  recordList: GrantPermissionRecord[],
): void {
  if (recordList.length) attempt(businessType, () => write({ businessType, businessNo, recordList }));
}

/** A document has been saved: writes the grants that waited for it, and those that its sale had with it. */
export function addSalesGrantPermissionsRecord(
  businessType: string,
  businessNo: string,
  ofSale: readonly GrantPermissionRecord[] = [],
): void {
  const recordList = grantsFor(businessType, ofSale);
  delSalesGrantPermissionsRecord(businessType);
  writeGrants(businessType, businessNo, recordList);
}

/** What had begun as one business is part of another now. */
export function moveSalesGrantPermissionsRecord(from: string, to: string): void {
  for (const grant of thirdPartyAuthorizationMap.get(from) ?? []) addTo(to, grant);
  delSalesGrantPermissionsRecord(from);
}

/** The business was given up. */
export const delSalesGrantPermissionsRecord = (businessType: string): void => {
  thirdPartyAuthorizationMap.delete(businessType);
};

function write(group: GrantPermissionGroup): void {
  const log = ({ info }: { info: string }) => console.log(`业务授权:${group.businessType}`, info);
  nodeAjax([SALES_RECORDS, 'addSalesGrantPermissionsRecord', toJson(group)], {
    success: log,
    error: log,
  });
}

function attempt(what: string, action: () => void): void {
  try {
    action();
  } catch (failure) {
    console.error(`业务授权:${what}`, failure);
  }
}
