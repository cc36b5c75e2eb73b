// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type App, createApp, h } from 'vue';
import { askedGuide, endGuideQuestion } from '@/global/guide-picker';
import { type Cashier, openCashier } from './cashier';
import { setParameters } from './checkout/checkout-fixture';
import { queryBase } from './goods/goods-entry';
import { selectGoodsGuideModal } from './guides/guide-choice';
import { openMemberService } from './member/member-fixture';
import SaleSummary from './SaleSummary.vue';

let shop: ReturnType<typeof openMemberService>;
let cashier: Cashier;
let page: App;

// The cashier is opened inside setup, which runs during mount, so it is set before a test starts.
beforeEach(() => {
  shop = openMemberService();
  page = createApp({
    setup() {
      cashier = openCashier(() => {});
      return () => h(SaleSummary);
    },
  });
  page.mount(document.body.appendChild(document.createElement('div')));
});
afterEach(() => {
  page.unmount();
  document.body.replaceChildren();
  shop.close();
});

/**
 * Codes go in one after another, since they share the one barCode field and the next would
 * overwrite a code still being queried.
 */
async function scan(...codes: string[]) {
  for (const code of codes) {
    cashier.screen.barCode = code;
    await queryBase(cashier);
  }
}

const field = () => document.querySelector<HTMLInputElement>('#inputStaff')!;
/**
 * Setting the value from a script fires no input event, so it is dispatched by hand for the
 * component to notice the text.
 */
function typeGuide(text: string) {
  field().value = text;
  field().dispatchEvent(new Event('input'));
}

/** A press for the payment first looks up the guide who was typed. */
const looksUpTyped = () => cashier.screen.typedFields.some((lookUp) => lookUp());
const guides = () => cashier.sale.salesGoodsList.map(({ guideNo }) => guideNo);

// Runs once with both settings empty and once with both filled; the guides must come out the same.
test.each([
  ['', ''],
  ['goods', 'true'],
])(
  'at counters a typed guide is credited with the lines once, and each keeps its own after that',
  async (needed, apart) => {
    setParameters({
      shopContainer: 'true',
      'pos.need.seller.busitype': needed,
      posIdenticalPriceGoodsSupportDifferentSalesGuid: apart,
    });
    typeGuide('2001');
    // With an empty cart there is no line to credit, so the typed number stays in the field and
    // nothing is looked up until goods are scanned.
    expect(looksUpTyped()).toBe(false);
    await scan('6999010100012', '6999010100029');
    expect(looksUpTyped()).toBe(true);
    // The credit is given after the look-up has returned, so the test waits for the field to empty
    // before it reads the lines.
    await vi.waitFor(() => expect(field().value).toBe(''));
    expect(guides()).toEqual(['2001', '2001']);

    // The promise is awaited only after the question has been answered, because the choice waits
    // for that answer.
    const choice = selectGoodsGuideModal(cashier, cashier.sale.salesGoodsList[1]!);
    endGuideQuestion(askedGuide.value!.guides.find(({ no }) => no === '2002'));
    await choice;
    // The field is empty by now, so another press looks nothing up and the second line keeps 2002
    // beside the first line's 2001.
    expect([looksUpTyped(), guides()]).toEqual([false, ['2001', '2002']]);
  },
);

test('where the whole sale needs a guide, his number takes him, and the payment asks about any other text', async () => {
  setParameters({ 'pos.need.seller.busitype': 'goods' });
  await scan('6999010100012');
  typeGuide('孙');
  // A text that isn't a guide's number starts no look-up here, while the full number typed next
  // does.
  expect(looksUpTyped()).toBe(false);
  typeGuide('2001');
  expect(looksUpTyped()).toBe(true);
  await vi.waitFor(() => expect(guides()).toEqual(['2001']));
});
