/*
 * Keeps one table of the pages behind the lessons and derives three things from it: the type of
 * valid ids, a lookup from id to address, and the list of registry entries. Because the table is
 * declared `as const`, its keys stay exact, and a new entry extends the type and the registry
 * without further edits. Lessons refer to pages by id, so an address can change in one place. The
 * lesson tests expect 26 registry entries, the number in this table, and want each one used, so a
 * new page needs a lesson that lists it and a new count.
 */
import type { SourceRegistryEntry } from '../curriculumDocument';

/** The web pages that the lessons are based on. Check each page before a release. */
const sourcePages = {
  'minimum-wage': {
    url: 'https://news.laodong.vn/xa-hoi/3-chinh-sach-tien-luong-noi-bat-tu-nam-2026-1618711.ldo',
    note: 'Press report of a government decree. Figures for 2026; none for 2027 were found.',
  },
  'tax-deductions': {
    url: 'https://www.vietnam.vn/en/nang-giam-tru-gia-canh-len-15-5-trieu-dong-thang-ap-dung-tu-ky-tinh-thue-2026',
    note: 'Press report of a resolution of the National Assembly Standing Committee. A second report agrees.',
  },
  'tax-brackets': {
    url: 'https://www.vietnam.vn/en/quoc-hoi-chot-phuong-an-ap-thue-35-voi-thu-nhap-tren-100-trieu-dong-thang',
    note: 'Press report. The limits between the steps follow from their widths; the amounts and the first tax year are from https://news.laodong.vn/thoi-su/quoc-hoi-chot-phuong-an-ap-thue-35-voi-thu-nhap-tren-100-trieu-dongthang-1622972.ldo. Withheld tax: https://news.laodong.vn/kinh-doanh/cach-tinh-thue-thu-nhap-ca-nhan-nam-2025-khi-co-thu-nhap-tu-2-noi-1609371.ldo.',
  },
  'unemployment-benefit': {
    url: 'https://news.laodong.vn/xa-hoi/nguoi-lao-dong-can-nam-ro-5-thay-doi-lon-ve-che-do-bao-hiem-that-nghiep-tu-2026-1621305.ldo',
    note: 'Press report of the rules from 2026: amount, ceiling, months and wait. Who gets it, and until when to apply: https://dantri.com.vn/lao-dong-viec-lam/nhung-truong-hop-mat-viec-khong-duoc-nhan-tro-cap-that-nghiep-nam-2026-20260120100545567.htm.',
  },
  'pension-years': {
    url: 'https://news.laodong.vn/cong-doan/quy-dinh-moi-tu-17-ve-so-nam-dong-bhxh-duoc-nhan-luong-huu-1519624.ldo',
    note: 'Press report that quotes the social insurance office in Hà Nội. Taking the contributions out in one go: https://vietnam.vn/en/sau-ngay-01-7-2025-co-con-duoc-rut-bao-hiem-xa-hoi-mot-lan.',
  },
  'consumer-law': {
    url: 'https://www.vietnam.vn/en/tang-cuong-thuc-thi-bao-ve-quyen-loi-nguoi-tieu-dung',
    note: 'Press report that quotes the National Competition Commission. The law itself was not read. The duties of marketplaces: https://news.laodong.vn/kinh-doanh/tao-la-chan-bao-ve-nguoi-tieu-dung-1627028.ldo.',
  },
  'personal-data-law': {
    url: 'https://en.nhandan.vn/from-the-law-on-personal-data-protection-to-data-security-post157909.html',
    note: 'Press report. The law itself was not read.',
  },
  'no-forced-insurance': {
    url: 'https://dtlaw.com.vn/en/new-points-of-the-credit-institutions-law-2024/',
    note: 'A law firm’s summary of the Law on Credit Institutions. Its first day is from https://aslgate.com/new-highlights-of-the-credit-institutions-law-2024/.',
  },
  'loan-rate-cap': {
    url: 'https://hethongphapluat.com/bo-luat-dan-su-2015/dieu-468',
    note: 'The article of the Civil Code. It binds every lender that is not a credit institution: see https://vietnam-business-law.info/blog/2019/3/29/a-new-resolution-of-the-supreme-court-on-borrowing-interests-in-vietnam.',
  },
  'central-bank-scams': {
    url: 'https://cafef.vn/ngan-hang-nha-nuoc-khuyen-cao-nguoi-dan-canh-giac-truoc-cac-hinh-thuc-lua-dao-trong-linh-vuc-ngan-hang-188250911195331378.chn',
    note: 'Press report that passes on advice of the State Bank of Vietnam.',
  },
  'bank-account-safety': {
    url: 'https://dantri.com.vn/kinh-doanh/phat-toi-250-trieu-dong-neu-mua-ban-cho-thue-tai-khoan-ngan-hang-20260111170313633.htm',
    note: 'Press report of the fines for renting out an account. How fraudsters use such accounts: https://tapchinganhang.gov.vn/an-toan-bao-mat-thong-tin-tai-khoan-cua-khach-hang-nhiem-vu-quan-trong-cua-ngan-hang-trong-cung-cap-.htm. Money from strangers: https://cafef.vn/tien-la-chuyen-vao-tai-khoan-nguoi-dan-can-lam-ngay-3-viec-nay-de-tranh-rac-roi-188260213104208059.chn.',
  },
  'stock-group-warning': {
    url: 'https://bnews.vn/khuyen-cao-nha-dau-tu-chung-khoan-can-trong-voi-cac-hoi-nhom-tren-mang-xa-hoi/249057.html',
    note: 'Press report that passes on a warning of the State Securities Commission. Another one: https://ngoisaodoanhnhan.vn/?p=5880.',
  },
  'eu-four-areas': {
    url: 'https://clientebancario.bde.es/pcb/en/blog/marco-europeo-de-competencias-financieras-para-adultos.html?blog=%2Fwebcb%2FBlog',
    note: 'Page of the central bank of Spain on the European framework. The framework itself was not read.',
  },
  'cfpb-credit-cards': {
    url: 'https://www.consumerfinance.gov/consumer-tools/credit-cards/',
    note: 'Guidance of a public body in the United States. No rule of that country is taken over.',
  },
  'ftc-bills-and-debt': {
    url: 'https://consumer.ftc.gov/consumer-alerts/2021/04/managing-your-bills-during-pandemic',
    note: 'Guidance of a public body in the United States. No rule of that country is taken over.',
  },
  'ftc-subscriptions': {
    url: 'https://consumer.ftc.gov/consumer-alerts/2023/03/pros-and-cons-free-trials-auto-renewals-and-subscriptions?utm_source=govdelivery',
    note: 'Guidance of a public body in the United States. No rule of that country is taken over.',
  },
  'mn-spending-plan': {
    url: 'https://mn.gov/commerce/money/consumer/financial-journey/spending-saving.jsp',
    note: 'Guidance of a public body in the United States.',
  },
  'dfpi-red-flags': {
    url: 'https://dfpi.ca.gov/consumers/investing/educating-your-community/investment-red-flags/',
    note: 'Guidance of a public body in the United States.',
  },
  'sec-small-savings': {
    url: 'https://cybercemetery.unt.edu/archive/oilspill/20130214201224/http://www.investor.gov/introduction-markets/roadmap-saving-investing/small-savings-add-big-money',
    note: 'Archived page of 2013 of a public body in the United States. Its interest rate is an example.',
  },
  'ndsu-emergency-fund': {
    url: 'https://www.ag.ndsu.edu/money/blog-posts/save-for-emergencies',
    note: 'Guidance of a public university in the United States. Rules of thumb.',
  },
  'missouri-goals': {
    url: 'https://extension.missouri.edu/publications/mp722',
    note: 'Guidance of a public university in the United States.',
  },
  'umd-cash-flow': {
    url: 'https://breathingroom.umd.edu/2020/12/31/steps-to-creating-a-cash-flow-budget-in-2021-and-sticking-to-it/',
    note: 'Guidance of a public university in the United States.',
  },
  'moneysense-insurance': {
    url: 'https://www.moneysense.gov.sg/articles/2018/11/insurance-basics',
    note: 'Guidance of the national programme of Singapore.',
  },
  'mas-planning-guide': {
    url: 'https://www.straitstimes.com/business/invest/new-guide-outlines-steps-singaporeans-can-take-to-create-a-holistic-financial-plan',
    note: 'Press report of a guide of public bodies in Singapore. Rules of thumb made for that country.',
  },
  'osc-investment-risk': {
    url: 'https://www.getsmarteraboutmoney.ca/resources/publications/research/the-investor-experience/taking-investment-risks/',
    note: 'Guidance of a public body in Canada.',
  },
  'ciro-diversify': {
    url: 'https://www.ciro.ca/office-investor/investing-basics/why-diversify-your-portfolio',
    note: 'Guidance of the body that regulates investment dealers in Canada.',
  },
} as const;

/**
 * The union of the table's keys. `LessonContent` uses it for its sources and cited figures, so a
 * misspelled id such as 'tax-bracket' instead of 'tax-brackets' fails when types are checked, not
 * when the app runs. Renaming or removing a key gives a type error in each lesson that still uses
 * the old id, which shows where to make the change.
 */
export type SourceId = keyof typeof sourcePages;

/**
 * Returns the main page of a source. Some notes mention further addresses for single details, and
 * these are not returned here. There is no case for an unknown id because the parameter type
 * excludes it. A plain string forced into this type would find no entry, and reading `url` from it
 * would throw. The declared return type is an ordinary string, so callers do not depend on the
 * exact addresses in the table.
 */
export const sourceUrl = (id: SourceId): string => sourcePages[id].url;

/**
 * Built once when the module loads, in the order of the table, because `Object.entries` keeps the
 * insertion order of these text keys. The access date is shared: changing it changes it for all
 * entries at once, so it has to hold for the whole table. `validation` joins the entry's note and
 * a common closing statement with a space, so each note should end with a full stop. The closing
 * statement says how the pages were read, and it too is added to each entry. A page that was read
 * in another way would need a different text.
 */
export const sourceRegistry: SourceRegistryEntry[] = Object.entries(sourcePages).map(
  ([id, { url, note }]) => ({
    id,
    url,
    accessedAt: '2027-01-01',
    validation: `${note} Read as a stored copy by the author of our source notes, not necessarily to its end; the live page was not opened.`,
  }),
);
