import app from '@/app.json';

/** TanDry's web site, without a slash at the end. */
export const siteOrigin = (process.env.EXPO_PUBLIC_SITE_URL?.trim() || 'https://tandry.app').replace(
  /\/+$/,
  '',
);

export const termsUrl = `${siteOrigin}/terms`;
export const privacyPolicyUrl = `${siteOrigin}/privacy`;
export const accountHelpUrl = `${siteOrigin}/delete-account`;
export const administrationUrl = `${siteOrigin}/admin`;

/** By this name Android and the stores know the app. */
export const appPackageName = app.expo.android.package;
export const storeListingUrl = `https://play.google.com/store/apps/details?id=${appPackageName}`;
