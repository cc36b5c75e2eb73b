/** A member who pays from his account proves who he is, in the payment itself. */
import { app } from '@/core/application';
import { type ProofUse, proofWays } from '@/global/member-proof/proof-uses';
import { fileProof, needsProof } from '@/global/member-proof/proofs';
import { chosenWays } from './pay-dialog-state';
import type { PayDialog } from './pay-screen';
import { keysOf, type PayWayKey } from './payable';
import type { SentDocument } from './sent-document';

const uses: Record<PayWayKey, ProofUse> = {
  memberpay: 'memberPay',
  membercredit: 'memberPay',
  pointpay: 'pointPay',
  static_code_pay: 'staticCodePay',
};

/** The use for which the member still has to prove himself before this way can pay. */
export const asksProof = (pay: PayDialog, way: PayWayKey): ProofUse | undefined =>
  proofFor(pay, way, pay.screen.lookupProves?.(way) ?? true);

function proofFor(
  { screen, payable, state }: PayDialog,
  way: PayWayKey,
  lookupProves: boolean,
): ProofUse | undefined {
  const member = payable.member();
  const use = uses[way];
  if (!member || !use || !screen.proofs?.includes(use) || state.proved.includes(use)) return undefined;
  const isProved = app.isCheckedByQryMode && member.id === app.msMember?.id;
  if (use === 'memberPay' && lookupProves && isProved) return undefined;
  return needsProof(use, member) ? use : undefined;
}

/** What the member still has to prove himself for: a way, or points. */
export function unprovedWay(pay: PayDialog): PayWayKey | undefined {
  const { state, screen } = pay;
  const chosen = keysOf(chosenWays(state));
  if (state.points) chosen.push('pointpay');
  if (screen.usesStoredValue?.() && proofFor(pay, 'memberpay', true)) chosen.push('memberpay');
  return chosen.find((key) => asksProof(pay, key));
}

/** A document is paid from its member's account: the store learns how he proved himself, where the shop asks for that. */
export function fileProofs({ payment, saved }: SentDocument, businessType: string): void {
  const { member, paytype } = payment;
  const isAsked = (way: PayWayKey) => member && uses[way] && proofWays(uses[way], member).length > 0;
  if (!member || !saved || !keysOf(paytype).some(isAsked)) return;
  fileProof(member, { businessType, businessNo: saved.salesNo, businessDate: saved.salesDate });
}
