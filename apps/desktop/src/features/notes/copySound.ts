const CLICK_SECONDS = 0.03;

/** A short click at half volume, made on the spot so that no sound file ships. */
export function playCopySound(): void {
  const audio = new AudioContext();
  const tone = new OscillatorNode(audio, { frequency: 1_200 });
  const volume = new GainNode(audio, { gain: 0.5 });
  volume.gain.exponentialRampToValueAtTime(0.001, CLICK_SECONDS);
  tone.connect(volume).connect(audio.destination);
  tone.addEventListener("ended", () => void audio.close());
  tone.start();
  tone.stop(CLICK_SECONDS);
}
