/** Plays a short sound, where the phone allows it. Call the answer to end it. */
export function playSound(address: string, volume = 1): () => void {
  const sound = new Audio(address)
  sound.volume = volume
  void sound.play().catch(() => undefined)
  return () => sound.pause()
}
