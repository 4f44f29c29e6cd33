export function clearGlobalNotices(): void {}
