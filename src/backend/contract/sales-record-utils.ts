import type { JsonText } from './json-text';

/** A right that one operator lent another for one action. */
export interface GrantPermissionRecord {
  grantType: string;
  /** "account" or "captcha" */
  grantWay: string;
  grantUserId: string;
  grantMobile: string;
  grantDate: string;
}

/** The grants of one business document. */
export interface GrantPermissionGroup {
  businessType: string;
  businessNo?: string;
  recordList: GrantPermissionRecord[];
}

export interface SalesRecordUtils {
  addSalesGrantPermissionsRecord(group: JsonText<GrantPermissionGroup>): boolean;
}
