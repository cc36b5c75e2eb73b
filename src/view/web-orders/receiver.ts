/** To whom an order goes, as the mall writes it: "收货人:…,电话:…". */
const labels = {
  收货人: 'sendUser',
  电话: 'tele',
  收货地址: 'address',
  备注: 'orderRemarks',
  快递编号: 'exressOrderNo',
  快递公司: 'exressWho',
} as const;

type Receiver = Record<(typeof labels)[keyof typeof labels], string>;

/** A later item takes the place of an earlier one; one without a value says nothing. */
export function receiverOf(logisticsInfo: string | null | undefined): Receiver {
  const receiver = Object.fromEntries(Object.values(labels).map((field) => [field, ''])) as Receiver;
  for (const item of (logisticsInfo ?? '').split(',')) {
    const [label = '', value] = item.split(':');
    if (value && Object.hasOwn(labels, label)) receiver[labels[label as keyof typeof labels]] = value;
  }
  return receiver;
}
