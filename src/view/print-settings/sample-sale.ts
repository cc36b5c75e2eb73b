import type { PrintData } from '@/printing/content/print-data';

/** Nobody's sale, to see how a template looks. It is paid by card: a sample opens no drawer. */
export const SAMPLE_SALE: PrintData = {
  title: '试打小票',
  salesNo: '0001',
  goodsList: [
    {
      goodsCode: '0001',
      goodsName: '样品一',
      salesNumber: 2,
      salesPrice: 30000,
      dealPrice: 30000,
      totalPrice: 60000,
    },
    {
      goodsCode: '0002',
      goodsName: '样品二',
      salesNumber: 1,
      salesPrice: 40000,
      dealPrice: 40000,
      totalPrice: 40000,
    },
  ],
  totalPrice: 100000,
  receivedPrice: 100000,
  paytype: 'unionpay',
  shopPayWays: [{ type: 'unionpay', name: '银行卡' }],
};
