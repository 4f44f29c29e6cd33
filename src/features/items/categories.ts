/** What an item's `type` stands for, by its place; the names are translated where they are shown. */
export const SUPPLY_CATEGORY_LABELS = ['产品', '矿产等资源', '农业', '大宗贸易']
export const SERVICE_CATEGORY_LABELS = ['企业服务', '工程施工', '加工', '旅游文化']
export const COOPERATION_LABELS = ['招城市合伙人', '招代理', '特许经营']
export const INVESTMENT_PROJECT_LABELS = ['产业园区', '重大项目']
export const TENDER_LABELS = ['工程招标', '企业采购招标', '政府采购招标']
