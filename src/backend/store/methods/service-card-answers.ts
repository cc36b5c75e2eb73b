/*
 * Looks up members' service cards, uses them up, renumbers, transfers and refunds them, and keeps
 * the reservations that go with them. The two methods that use a card share one helper, which
 * turns the text they receive into numbers and goods. The card list and the reservation search
 * call fetchServiceSales before reading; the other methods work on what the database already
 * holds. A Reply is returned where extra fields go with the value.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { MovedBoxGoods, ServiceCardDefService, ServiceCards } from '@/backend/contract/service-cards';
import { type Answering, Reply } from '../answer';
import { dateTimeText } from '../clock';
import { fetchServiceSales } from '../example-shop/service-sales';
import { findMembers } from '../records/members/members';
import {
  promotionOf,
  refundCard,
  refundInfo,
  renumber,
  transfer,
  transferCheck,
} from '../records/services/card-changes';
import {
  type CardUse,
  goodsOfUse,
  soldBox,
  useCard,
  usedTodayInShop,
  usesInAll,
  usesOf,
  usesToday,
} from '../records/services/card-uses';
import {
  CANCELLED,
  categories,
  changeReservation,
  endReservation,
  findReservations,
  technicians,
  timetable,
} from '../records/services/reservations';
import { cardById, cardsOf, isAllowedHere, termsOf } from '../records/services/service-cards';
import { isBox } from '../records/services/services';
import type { Shop } from '../records/shop/shop';

/** What the store answers about the cards of services that members have. */
export const serviceCardAnswers = (shop: Shop): Answering<ServiceCards> => {
  const { db } = shop;
  // Shared by both ways of using a card. The type leaves out units and goods because they arrive
  // as text and are converted here: '2' becomes 2, and empty boxGoods becomes an empty list, since
  // JSON.parse would throw on it. useCard runs before the Reply is built, so the success message
  // is never sent if it throws.
  const use = (sent: Omit<CardUse, 'units' | 'goods'>, units: string, boxGoods: string) =>
    new Reply(
      useCard(shop, {
        ...sent,
        units: Number(units),
        goods: boxGoods ? (JSON.parse(boxGoods) as MovedBoxGoods[]) : [],
      }),
      { info: '服务核销成功！' },
    );
  return {
    queryUseServiceAndPreserve: (condition, memberId, which) => {
      fetchServiceSales(db);
      return cardsOf(db, condition, memberId, which);
    },
    queryServiceUser: (_code, thisShop) => technicians(db, thisShop),
    getServiceWriteOff: () => 'true',
    // Compares dates as text, which is right only while both sides are written year first with
    // padded digits. A card without a start date gets '', which sorts before any text, so it can
    // be used at once. The reason shows just the first ten characters, the day.
    checkCardTypeUseTimeFlag: (id) => {
      const { usableFrom = '' } = termsOf(db, id);
      const checkFlag = usableFrom <= dateTimeText();
      return { checkFlag, reason: checkFlag ? '' : `该服务${usableFrom.slice(0, 10)}起可以使用` };
    },
    // Only a box carries the details from soldBox. They are spread after type, so a field named
    // type among them would win.
    queryServiceCardType: (cardId) => {
      const card = cardById(db, cardId);
      return isBox(db, card.serviceId) ? { type: 'box', ...soldBox(db, card) } : { type: 'card' };
    },
    queryServiceCardDayCount: (serviceNo) => usesToday(db, serviceNo),
    queryServiceCardAllCount: (serviceNo) => usesInAll(db, serviceNo),
    queryServiceCardCurDayUse: (cardId, shopId) => usedTodayInShop(db, cardId, shopId),

    useServiceByNo: (serviceNo, units, technicianId, remarks, subTypeId, _uses, boxGoods) =>
      use({ serviceNo, technicianId, remarks, subTypeId }, units, boxGoods),
    // The arguments are positional and the two gaps skip the seventh and eighth. preserveId comes
    // before subTypeId here, and boxGoods is ninth, not seventh as in useServiceByNo.
    useServiceAndPreserveByNo: (
      ...[serviceNo, units, technicianId, remarks, preserveId, subTypeId, , , boxGoods]
    ) => use({ serviceNo, technicianId, remarks, subTypeId, preserveId }, units, boxGoods),

    queryServiceCardLogByNo: (serviceNo) => usesOf(db, serviceNo),
    serviceBoxGoodsOutLog: (logId) => goodsOfUse(db, logId),

    // The new number comes before the present one, here and in renumber; swapping them would still
    // compile if both are strings.
    updateServiceNo: (newNo, serviceNo) => {
      renumber(db, newNo, serviceNo);
      return true;
    },
    getMemberInfo: (condition) => findMembers(db, condition),
    countIsHavePreserveNotComplete: (serviceNo) => transferCheck(db, serviceNo),
    // The member who receives the card comes first and the one who gives it up last, in the same
    // order as transfer takes them.
    transferServiceCard: (newMemberId, serviceNo, memberId) => {
      transfer(db, newMemberId, serviceNo, memberId);
      return true;
    },

    validateServiceInPromotion: (serviceNo) => ({ servicePromotionName: promotionOf(db, serviceNo) }),
    refundServiceCardPayMoney: (serviceNo) => refundInfo(db, serviceNo),
    refundServiceCard: (guideId, serviceNo, units, payWay, remarks, upToSalesAmount) =>
      refundCard(shop, { guideId, serviceNo, units: Number(units), payWay, remarks, upToSalesAmount }),

    // The fetch must come before findReservations, which reads the same database. The categories
    // do not depend on the filters.
    searchPreserveRecord: (begin, end, status, condition) => {
      fetchServiceSales(db);
      return {
        servicePreserveAuthList: findReservations(db, { begin, end, status, condition }),
        userCategoryAuthList: categories,
      };
    },
    getPreservePeriodAndTechnician: () => timetable(db),
    saveChange: (preserve) => {
      changeReservation(db, fromJson(preserve));
      return new Reply(true, { success: true });
    },
    // Cancelling is ending the reservation with the state CANCELLED.
    canclePreserve: (id) => {
      endReservation(db, id, CANCELLED);
      return true;
    },
  };
};

/**
 * The value is true whether or not the card may be used in this shop. The verdict is in info:
 * empty when allowed, 'notallow' when not, so a caller has to read that.
 */
export const serviceCardDefService = ({ db }: Shop): Answering<ServiceCardDefService> => ({
  isAllowCurrentShop: (id) => new Reply(true, { info: isAllowedHere(db, id) ? '' : 'notallow' }),
});
