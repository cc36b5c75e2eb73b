/** The receipt of a sale. Heading and goods share one item, because each goods line starts with a line break. */
export const SALES_TEMPLATE = JSON.stringify({
  header: [
    { name: '{{title}}', as: '', mark: '', align: 'ct', size: '2', line: 'ln' },
    { name: '{{salesNo}}', as: '单号' },
    { name: '{{date}}', as: '日期' },
    { name: '{{cashier}}', as: '收银员' },
  ],
  body: [{ name: '编码  品名\n               数量  单价  金额{{goodsList}}', as: '', mark: '' }],
  footer: [
    { name: '{{numbers}}', as: '件数', row: true },
    { name: '{{realM}}', as: '应收', row: true },
    { name: '{{lessM}}', as: '抹零' },
    { name: '{{total}}', as: '实收' },
    { name: '{{paytype}}' },
    { name: '{{dibsM}}', as: '找零' },
    { name: '{{remark}}', as: '', mark: '' },
    { name: '{{qrCodeImage}}', as: '', mark: '', type: 'qrcode', align: 'ct' },
  ],
});
