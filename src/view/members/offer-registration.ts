/** Where a search finds nobody, the customer can become a member, if the shop and the operator's rights allow it. */
import { app } from '@/core/application';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { functionOf } from '@/core/screen/shortcuts';
import { runWithRight } from '@/global/authorisation';
import { isBarred } from '@/global/quick-keys';
import { shortened } from '@/services/goods/codes';
import { isMobile } from '@/services/validation-rules';

/** `nobody` is told where nothing is offered. `register` runs with the right to register members, which may be lent. */
export async function offerRegistration(
  text: string,
  nobody: string,
  register: () => unknown,
): Promise<void> {
  const told = { title: '操作提示', kind: 'warning' } as const;
  const sought = shortened(text, 30);
  const { entry } = functionOf('newMsMemberAdd', 'collect');
  if (!app.usableTokenList.includes(entry.name) || isBarred(entry)) {
    showBox({ ...told, text: `${nobody}\n${sought}` });
    return;
  }
  // Only a whole mobile is a customer who isn't known yet; anything else was mistyped.
  const offer = { confirm: '新增会员', cancel: '取消', cancelFirst: !isMobile(text) };
  const adds = await agreesTo({ ...told, ...offer, text: `未找到会员信息！\n${sought}` });
  if (adds) runWithRight(entry.name, register);
}
