export function getExecutionSocket(): void {}
