import type { AudioChannel, AudioOptions } from '../Platform';

/** Sounds longer than this are music: they loop without a gap, and their decoded data is not kept, to save memory. */
const MIN_MUSIC_SECONDS = 10;
/**
 * The last seconds of a music file repeat its beginning. The music can jump back at any point of this part without a
 * gap.
 */
const OVERLAP_SECONDS = 0.5;
const STOP_FADE_SECONDS = 0.25;
/** Length of the fade when a sound pauses, resumes or changes its volume. A sudden change would be heard as a click. */
const SHORT_FADE_SECONDS = 0.04;
/** Level in decibels below full scale from which the sum of all sounds is compressed, by the factor `COMPRESSION`. */
const COMPRESSED_FROM = -3;
const COMPRESSION = 20;

/** Plays sound files. Browsers allow no sound before the player has touched the page. */
export class BrowserAudio {
  private context: AudioContext | null = null;
  /** All sounds play into this node, which leads to the loudspeakers. */
  private output: AudioNode | null = null;
  private readonly buffers = new Map<string, Promise<AudioBuffer | null>>();
  /** The sounds that wait for their files, by URL. */
  private readonly awaited = new Map<string, PlayingSound>();
  private waiting: (() => void)[] = [];

  /**
   * Called at every touch. The first one starts the music that was requested before; earlier short sounds are skipped.
   */
  unlock(): void {
    if (this.context) {
      // Phone calls interrupt the sound. If it cannot resume yet, the next touch tries again.
      if (this.context.state !== 'running') this.context.resume().catch(() => {});
      return;
    }
    this.context = new AudioContext();
    const waiting = this.waiting;
    this.waiting = [];
    for (const start of waiting) start();
  }

  /**
   * Plays a sound. Before the player's first touch, endless sounds such as music wait for this touch. Others would come
   * too late then, so they end at once.
   */
  play(url: string, options: AudioOptions): AudioChannel {
    const isEndless = !options.loops;
    const sound = new PlayingSound(options);
    const start = () => void this.start(this.context!, url, sound);
    if (this.context) start();
    else if (isEndless) this.waiting.push(start);
    // The caller gets the sound before it ends.
    else queueMicrotask(() => sound.endUnplayed());
    return sound;
  }

  private async start(context: AudioContext, url: string, sound: PlayingSound): Promise<void> {
    if (sound.stopped) return;
    // Sounds that are requested again while their file is loading would all start together. Only the first one plays.
    const awaited = this.awaited.get(url);
    const isRepeated = !!awaited && !awaited.stopped;
    if (!isRepeated) this.awaited.set(url, sound);
    const buffer = await this.load(context, url, sound.isEndless);
    if (this.awaited.get(url) === sound) this.awaited.delete(url);
    if (buffer && !isRepeated) sound.begin(buffer, (this.output ??= createOutput(context)));
    else sound.endUnplayed();
  }

  /**
   * Loads and decodes a sound file, or returns the data of a short sound that was played before. Null on failure. Music
   * files are large, so pictures are loaded before them.
   */
  private load(context: AudioContext, url: string, isMusic: boolean): Promise<AudioBuffer | null> {
    const cached = this.buffers.get(url);
    if (cached) return cached;
    const loading = fetch(url, { priority: isMusic ? 'low' : 'auto' })
      .then(async (answer) => (answer.ok ? context.decodeAudioData(await answer.arrayBuffer()) : null))
      .catch(() => null);
    this.buffers.set(url, loading);
    void loading.then((buffer) => {
      // A failed file is loaded again next time.
      if (!buffer || buffer.duration > MIN_MUSIC_SECONDS) this.buffers.delete(url);
    });
    return loading;
  }
}

/**
 * Creates the node that all sounds play into. In large battles their sum would exceed full scale and be distorted, so
 * its peaks are compressed.
 */
function createOutput(context: AudioContext): AudioNode {
  const limiter = new DynamicsCompressorNode(context, {
    threshold: COMPRESSED_FROM,
    ratio: COMPRESSION,
    knee: 0,
    attack: 0.001,
    release: 0.1,
  });
  // Browsers amplify the compressed sound by 0.6 times the decibels by which they reduce a sound at full scale. This
  // gain undoes that.
  const amplified = -0.6 * COMPRESSED_FROM * (1 - 1 / COMPRESSION);
  const gain = new GainNode(context, { gain: 10 ** (-amplified / 20) });
  limiter.connect(gain).connect(context.destination);
  return limiter;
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

class PlayingSound implements AudioChannel {
  readonly isEndless: boolean;
  private buffer: AudioBuffer | null = null;
  private output: AudioNode | null = null;
  private source: AudioBufferSourceNode | null = null;
  private gain: GainNode | null = null;
  private roundsLeft: number;
  private paused = false;
  stopped = false;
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
