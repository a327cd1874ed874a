import type { AudioChannel, AudioOptions } from '../Platform';
import { MIN_MUSIC_SECONDS, PlayingSound } from './PlayingSound';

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

  /** Loads the file of a sound and plays it, unless the sound has been stopped or an equal one is still loading. */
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
