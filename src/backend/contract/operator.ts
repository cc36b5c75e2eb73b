/** The till's registration as the backend gave it; literal keys, kept in posRegister.json. */
export interface Registration {
  'pos.code'?: string;
  'pos.tax'?: string;
  'pos.node'?: string;
  'pos.shopId'?: string;
}

/** An operator with his shop, as the backend describes him. */
export interface Operator {
  id: string;
  loginName: string;
  name: string;
  no: string;
  /** The stored, encrypted form. */
  password: string;
  officeId: string;
  shopName: string;
  shopCode: string;
  shopType: string;
  shopAddress?: string;
  shopPhone?: string;
  areaId?: string;
  shopStockSwitch?: string;
  mobile?: string;
  userType?: string;
}
