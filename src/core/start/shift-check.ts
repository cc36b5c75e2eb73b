/** The cashier screen opens only under a goods shift cycle; an earlier shift's takings must be handed over. */
import { app } from '../application';
import { formatErrorInfo, nodeAjax } from '../calls/backend';
import { showBox } from '../screen/message-boxes';
import { openScreen } from '../screen/navigation';
import { closeProgram } from './program-end';

/** Run it before the screen's controls appear: they fill the access list anew. False when the till can't start. */
export function initData(): boolean {
  app.accessList = [];
  let started = false;
  nodeAjax(['com.qom.pos.goods.GoodsShiftCycleUtils', 'initCurrentGoodsShiftCycle'], {
    success: ({ data: cycle, info }) => {
      if (!cycle?.id) return;
      started = true;
      app.initCycle = cycle.id;
      app.initCycleInfo = formatErrorInfo(info);
    },
    unreachable: (failure) => console.error('initCurrentGoodsShiftCycle', failure),
  });
  if (!started) closeProgram('程序初始化失败', '即将关闭应用');
  else if (app.initCycle === 'NoApplyCylce') askForHandOver();
  return started;
}

function askForHandOver(): void {
  showBox({
    title: '待处理的操作',
    text: app.initCycleInfo,
    kind: 'warning',
    confirm: '前往处理',
    noEscape: true,
    onConfirm: () => openScreen(app.funConfig.isAccountDemand ? '/demand/account/list' : '/demand/list'),
  });
}
