import app from '@/app.json';

/** The URL of TanDry's website, without a slash at the end. */
export const siteOrigin = (process.env.EXPO_PUBLIC_SITE_URL?.trim() || 'https://tandry.app').replace(
  /\/+$/,
  '',
);

export const termsUrl = `${siteOrigin}/terms`;
export const privacyPolicyUrl = `${siteOrigin}/privacy`;
export const deleteAccountUrl = `${siteOrigin}/delete-account`;
export const administrationUrl = `${siteOrigin}/admin`;

/** The id of the app on Android and in Google Play. */
export const appPackageName = app.expo.android.package;
export const storeListingUrl = `https://play.google.com/store/apps/details?id=${appPackageName}`;
