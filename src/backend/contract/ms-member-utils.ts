export interface MsMemberUtils {
  getCompanyLogoUrl(): { companyLogoUrl: string; netChecked: boolean };
}
