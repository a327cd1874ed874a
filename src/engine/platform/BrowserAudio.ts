import type { AudioChannel, AudioOptions } from '../Platform';

/** Sounds longer than this are music: they loop without a gap, and their decoded data is not kept, to save memory. */
const MIN_MUSIC_SECONDS = 10;
/**
 * The last seconds of a music file repeat its beginning. The music can jump back at any point of this part without a
 * gap.
 */
const OVERLAP_SECONDS = 0.5;
const FADE_SECONDS = 0.25;

/** Plays sound files. Browsers allow no sound before the player has touched the page. */
export class BrowserAudio {
  private context: AudioContext | null = null;
  private readonly buffers = new Map<string, Promise<AudioBuffer | null>>();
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
    const start = async () => {
      if (sound.stopped) return;
      const context = this.context!;
      const buffer = await this.load(context, url);
      sound.begin(context, buffer);
    };
    if (this.context) void start();
    else if (isEndless) this.waiting.push(() => void start());
    // The caller gets the sound before it ends.
    else queueMicrotask(() => sound.endUnplayed());
    return sound;
  }

  /** Loads and decodes a sound file, or returns the data of a short sound that was played before. Null on failure. */
  private load(context: AudioContext, url: string): Promise<AudioBuffer | null> {
    const cached = this.buffers.get(url);
    if (cached) return cached;
    const loading = fetch(url)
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
  private context: AudioContext | null = null;
  private buffer: AudioBuffer | null = null;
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
    this.roundsLeft = options.loops || Infinity;
    this.offset = options.startTime;
    this._volume = options.volume;
    this._rate = options.rate;
  }

  endUnplayed(): void {
    if (!this.stopped) this.options.onEnd?.();
  }

  /** Starts the sound. Without a buffer, for example because the file is missing, the sound ends at once. */
  begin(context: AudioContext, buffer: AudioBuffer | null): void {
    if (this.stopped) return;
    if (!buffer) {
      this.endUnplayed();
      return;
    }
    this.context = context;
    this.buffer = buffer;
    this.gain = context.createGain();
    this.gain.gain.value = this._volume;
    this.gain.connect(context.destination);
    if (!this.paused) this.run();
  }

  /** Plays the sound from `offset` on, at the start and after each pause. Later repetitions call this again. */
  private run(): void {
    const { context, buffer } = this;
    if (!context || !buffer) return;
    const source = context.createBufferSource();
    this.source = source;
    source.buffer = buffer;
    source.playbackRate.value = this._rate;
    if (this.roundsLeft === Infinity) repeatEndlessly(source, buffer);
    source.onended = () => {
      const wasPausedOrStopped = this.source !== source;
      if (wasPausedOrStopped) return;
      this.offset = 0;
      if (--this.roundsLeft > 0) this.run();
      else this.finish();
    };
    source.connect(this.gain!);
    this.startedAt = context.currentTime;
    source.start(0, this.offset);
  }

  private finish(): void {
    this.source = null;
    this.gain?.disconnect();
    this.stopped = true;
    this.options.onEnd?.();
  }

  get volume(): number {
    return this._volume;
  }

  set volume(value: number) {
    this._volume = Math.min(Math.max(value, 0), 1);
    if (this.gain) this.gain.gain.value = this._volume;
  }

  get rate(): number {
    return this._rate;
  }

  set rate(value: number) {
    this._rate = value;
    if (this.source) this.source.playbackRate.value = value;
  }

  /** Stops the sound and stores its position in `offset`, where `resume` continues. */
  pause(): void {
    if (this.paused || this.stopped) return;
    this.paused = true;
    const { source, context, buffer } = this;
    if (!source || !context || !buffer) return;
    this.source = null;
    const played = this.offset + (context.currentTime - this.startedAt) * this._rate;
    this.offset = positionAfter(played, source, buffer.duration);
    source.stop();
  }

  resume(): void {
    if (!this.paused || this.stopped) return;
    this.paused = false;
    this.run();
  }

  /** Fades out, because a sudden end would be heard as a click. */
  stop(): void {
    if (this.stopped) return;
    this.stopped = true;
    const { source, context, gain } = this;
    this.source = null;
    if (!source || !context || !gain) return;
    const end = context.currentTime + FADE_SECONDS;
    gain.gain.setValueAtTime(gain.gain.value, context.currentTime);
    gain.gain.linearRampToValueAtTime(0, end);
    source.stop(end);
    source.onended = () => gain.disconnect();
  }
}
