import type { AudioChannel, AudioOptions } from '../Platform';

/** Sounds longer than this are music: they loop without a gap, and their decoded data is not kept, to save memory. */
export const MIN_MUSIC_SECONDS = 10;
/**
 * The last seconds of a music file repeat its beginning. The music can jump back at any point of this part without a
 * gap.
 */
const OVERLAP_SECONDS = 0.5;
const STOP_FADE_SECONDS = 0.25;
/** Length of the fade when a sound pauses, resumes or changes its volume. A sudden change would be heard as a click. */
const SHORT_FADE_SECONDS = 0.04;

/**
 * A sound that was requested with `BrowserAudio.play`. `begin` plays it when its file has been loaded, or `endUnplayed`
 * ends it. `run` starts it, and starts it again after each pause and for each repetition.
 */
export class PlayingSound implements AudioChannel {
  readonly isEndless: boolean;
  private buffer: AudioBuffer | null = null;
  private output: AudioNode | null = null;
  private source: AudioBufferSourceNode | null = null;
  private gain: GainNode | null = null;
  /** How often the sound still plays, including the current time. */
  private roundsLeft: number;
  private paused = false;
  stopped = false;
  /** When `run` was last called, and where in the file it began. Both in seconds. */
  private startedAt = 0;
  private offset: number;
  private _volume: number;
  private _rate: number;

  constructor(private readonly options: AudioOptions) {
    this.isEndless = !options.loops;
    this.roundsLeft = options.loops || Infinity;
    this.offset = options.startTime;
    this._volume = options.volume;
    this._rate = options.rate;
  }

  endUnplayed(): void {
    if (!this.stopped) this.options.onEnd?.();
  }

  begin(buffer: AudioBuffer, output: AudioNode): void {
    if (this.stopped) return;
    this.buffer = buffer;
    this.output = output;
    if (!this.paused) this.run();
  }

  /** Plays the sound from `offset` on, at the start and after each pause. Later repetitions call this again. */
  private run(): void {
    const { buffer, output } = this;
    if (!buffer || !output) return;
    const { context } = output;
    const gain = new GainNode(context, { gain: this._volume });
    const source = new AudioBufferSourceNode(context, { buffer, playbackRate: this._rate });
    this.gain = gain;
    this.source = source;
    if (this.isEndless) repeatEndlessly(source, buffer);
    source.onended = () => {
      gain.disconnect();
      const wasPausedOrStopped = this.source !== source;
      if (wasPausedOrStopped) return;
      this.offset = 0;
      if (--this.roundsLeft > 0) this.run();
      else this.finish();
    };

    source.connect(gain).connect(output);
    // In the middle of a sound, the full volume at once would be heard as a click.
    const beginsInside = this.offset > 0;
    if (beginsInside) fade(gain, 0, this._volume, SHORT_FADE_SECONDS);
    this.startedAt = context.currentTime;
    source.start(0, this.offset);
  }

  private finish(): void {
    this.source = this.gain = null;
    this.stopped = true;
    this.options.onEnd?.();
  }

  get volume(): number {
    return this._volume;
  }

  set volume(value: number) {
    const volume = Math.min(Math.max(value, 0), 1);
    if (this.gain) fade(this.gain, this._volume, volume, SHORT_FADE_SECONDS);
    this._volume = volume;
  }

  get rate(): number {
    return this._rate;
  }

  set rate(value: number) {
    this._rate = value;
    if (this.source) this.source.playbackRate.value = value;
  }

  /** Pauses the sound and stores its position in `offset`, where `resume` continues. */
  pause(): void {
    if (this.paused || this.stopped) return;
    this.paused = true;
    const { source, buffer } = this;
    if (!source || !buffer) return;
    const played = this.offset + (source.context.currentTime - this.startedAt) * this._rate;
    this.offset = positionAfter(played, source, buffer.duration);
    this.fadeOut(SHORT_FADE_SECONDS);
  }

  resume(): void {
    if (!this.paused || this.stopped) return;
    this.paused = false;
    this.run();
  }

  stop(): void {
    if (this.stopped) return;
    this.stopped = true;
    this.fadeOut(STOP_FADE_SECONDS);
  }

  private fadeOut(seconds: number): void {
    const { source, gain } = this;
    this.source = this.gain = null;
    if (!source || !gain) return;
    fade(gain, this._volume, 0, seconds);
    source.stop(gain.context.currentTime + seconds);
  }
}

/** Changes the volume gradually. */
function fade({ context, gain }: GainNode, from: number, to: number, seconds: number): void {
  gain.cancelScheduledValues(context.currentTime);
  gain.setValueAtTime(from, context.currentTime);
  gain.linearRampToValueAtTime(to, context.currentTime + seconds);
}

/** Music repeats without a gap: it jumps back from the middle of its last part to the same place at its beginning. */
function repeatEndlessly(source: AudioBufferSourceNode, { duration }: AudioBuffer): void {
  source.loop = true;
  if (duration <= MIN_MUSIC_SECONDS) return;
  source.loopStart = OVERLAP_SECONDS / 2;
  source.loopEnd = source.loopStart + Math.floor(duration - OVERLAP_SECONDS);
}

/**
 * Where in the file a sound is after `played` seconds, which can include repetitions. Music repeats only the part
 * between `loopStart` and `loopEnd`.
 */
function positionAfter(played: number, { loopStart, loopEnd }: AudioBufferSourceNode, duration: number): number {
  const isInRepeatedPart = loopEnd && played > loopEnd;
  if (!isInRepeatedPart) return played % duration;
  return loopStart + ((played - loopStart) % (loopEnd - loopStart));
}
