/** Companies' verification is told in words of several services and in numbers. */
const PASSED = ['1', '已认证', 'PASS', 'APPROVED', 'SUCCESS', '核验通过']
const FAILED = ['2', '已驳回', '认证未通过', '审核不通过', 'FAIL', 'FAILED', 'REJECT', 'REJECTED', '核验失败']

export const isEnterpriseVerified = (status: string): boolean => PASSED.includes(status)
export const isEnterpriseVerifyFailed = (status: string): boolean => FAILED.includes(status)
