export function schedulePushSetup(): void {}
export function retryPushSetup(): void {}
