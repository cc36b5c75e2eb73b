/*
 * Runs the promotions on a sale of services, from the list on offer, through the choice of a
 * promotion and its gifts, to the final lines. No state is held here between the steps:
 * promotions, services and gifts come in as JSON with the calls that need them, and the updated
 * list goes back in the answer. Counts of gifts are checked against the stored promotion, not
 * against a limit sent by the caller.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { GiftServiceEntry, PromotionEntry } from '@/backend/contract/promotion';
import type { ServiceLine } from '@/backend/contract/service-line';
import type { ServiceSalesController } from '@/backend/contract/service-sales-controller';
import { type Answering, Refusal, unlessEmpty } from '../answer';
import { all, type Db } from '../database';
import { offers, promotionById, servicesAmount, stepOf, withChoice } from '../records/promotions/promotions';
import { memberDiscount } from '../records/services/services';
import type { Shop } from '../records/shop/shop';

/**
 * Both zeros are starting values: no gift is picked yet, and a gift costs nothing. cardNumber is
 * what checkCount later adds up.
 */
const giftServices = (db: Db, promotionId: string): GiftServiceEntry[] =>
  all<GiftServiceEntry>(
    db,
    `select id, cardName, price, cardSalesType, 0 as cardNumber, 0 as transactionPrice from promotionService
     where promotionId = ? order by id`,
    promotionId,
  );

/**
 * The limit is on all gifts of a promotion together, not on each one. With giftsNum 3, counts of 2
 * and 1 pass, while 2 and 2 make 4 and are refused. An empty list adds up to 0.
 */
function checkCount(db: Db, promotionId: string, gifts: GiftServiceEntry[]): void {
  const { giftsNum } = promotionById(db, promotionId);
  const chosen = gifts.reduce((sum, { cardNumber }) => sum + cardNumber, 0);
  if (chosen > giftsNum) throw new Refusal(`赠品数量不能大于${giftsNum}`);
}

/**
 * A gift is sold at 0 but keeps its normal price in price and discountPrice. The mark ispromotion
 * '1' lets submitPromotion recognise the line when it comes back.
 */
const asLine = ({ id, cardName, cardNumber, price }: GiftServiceEntry, promotionId: string): ServiceLine => ({
  id,
  cardName,
  cardNumber,
  transactionPrice: 0,
  ispromotion: '1',
  inPromotionId: promotionId,
  price: Number(price),
  discountPrice: Number(price),
});

const isChosen = ({ realChecked }: PromotionEntry) => realChecked;

export const serviceSalesController = ({ db }: Shop): Answering<ServiceSalesController> => ({
  autoGetPromotionPrice: (service, memberId) => ({
    autoDiscountService: memberDiscount(db, fromJson(service).id ?? '', memberId),
  }),
  // The amount of the services is passed as a function, so their JSON is parsed and added up only
  // if offers calls it.
  selectPromotion: (sale, services, shown) => ({
    promotionShowList: offers(db, 'services', fromJson(sale), fromJson(shown), () =>
      servicesAmount(fromJson(services)),
    ),
  }),
  // An entry that is already checked gets {}, as checkRuleGiftServicesNum passes once the count is
  // in order. One that is unchecked or not in the list gets null.
  selectedPromotionProcess: (promotions, _services, _sale, id) => {
    const list = fromJson(promotions);
    const promotion = promotionById(db, id);
    return {
      promotionSelectList: withChoice(
        db,
        list,
        id,
        list.find((entry) => entry.id === id)?.realChecked ? {} : null,
      ),
      typeFlag: stepOf(promotion),
      giftsNum: promotion.giftsNum,
      ruleGifts: unlessEmpty(giftServices(db, id)),
    };
  },
  submitPromotion: (services, promotions, gifts) => {
    const chosen = fromJson(promotions).filter(isChosen);
    const given = fromJson(gifts);
    // Gifts are keyed by promotion id. A chosen promotion without an entry adds nothing, and gifts
    // with a count of 0 are dropped.
    const added = chosen.flatMap(({ id }) =>
      (given[id] ?? []).filter(({ cardNumber }) => cardNumber > 0).map((gift) => asLine(gift, id)),
    );
    // Gift lines from an earlier submission are taken out before the new ones are added, so
    // submitting twice does not double them. One chosen promotion is enough to set inPromotion on
    // every bought line.
    const bought = fromJson(services)
      .filter(({ ispromotion }) => ispromotion !== '1')
      .map((line) => ({ ...line, inPromotion: chosen.length > 0 }));
    return {
      goodsSalesList: [...bought, ...added],
      goodsPromotionRelation: chosen.map(({ id }) => ({ promotionId: id })),
    };
  },
  // Here gifts is a plain list for one promotion, while checkRuleGiftServicesNum gets lists keyed
  // by promotion id. In both, too many gifts throw before an answer is built.
  checkRuleGiftItemNum: (promotion, gift, gifts) => {
    checkCount(db, fromJson(promotion).id, fromJson(gifts));
    return { giftServiceItem: fromJson(gift) };
  },
  checkRuleGiftServicesNum: (gifts, promotions, _services, id) => {
    checkCount(db, id, fromJson(gifts)[id] ?? []);
    return { promotionSelectList: withChoice(db, fromJson(promotions), id, {}) };
  },
});
