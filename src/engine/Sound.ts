import type { Callback } from './Callback';
import { loader } from './Loader';
import { type AudioChannel, platform } from './Platform';

/** Milliseconds after the start of a sound in which the same sound is not started again. */
const SAME_SOUND_MS = 70;

interface Playing {
  url: string;
  channel: AudioChannel;
}

interface PlayingSound extends Playing {
  since: number;
  listeners: Callback[];
}

/** Plays one piece of music and any number of sounds. */
export class Sound {
  playbackRate = 1;
  private music: Playing | null = null;
  private sounds: PlayingSound[] = [];
  private musicOff = false;
  private soundOff = false;
  private allOff = false;
  musicVolume = 1;
  soundVolume = 1;
  private readonly volumes = new Map<string, number>();

  /** Plays music in place of the current one. `loops`: how often; 0 = endlessly. Muted music plays silently. */
  playMusic(url: string, loops = 0, complete?: Callback, startTime = 0): AudioChannel {
    this.stopMusic();
    const channel = platform.playAudio(loader.published.resolve(url), {
      loops,
      startTime,
      volume: this.musicLevel(),
      rate: 1,
      onEnd: () => complete?.run(),
    });
    this.music = { url, channel };
    return channel;
  }

  stopMusic(): void {
    this.music?.channel.stop();
    this.music = null;
  }

  get musicUrl(): string | null {
    return this.music?.url ?? null;
  }

  pauseMusic(): void {
    this.music?.channel.pause();
  }

  resumeMusic(): void {
    this.music?.channel.resume();
  }

  /** Plays a sound. `loops`: how often; 0 = endlessly. Returns null while sounds are muted. */
  playSound(url: string, loops = 1, complete?: Callback, startTime = 0): AudioChannel | null {
    if (this.soundOff || this.allOff) return null;
    const now = platform.now();
    // Two equal sounds at nearly the same time would only be louder.
    const justStarted = this.sounds.find((entry) => entry.url === url && now - entry.since < SAME_SOUND_MS);
    if (justStarted) {
      if (complete) justStarted.listeners.push(complete);
      return justStarted.channel;
    }
    const listeners = complete ? [complete] : [];
    const entry: PlayingSound = {
      url,
      since: now,
      listeners,
      channel: platform.playAudio(loader.published.resolve(url), {
        loops,
        startTime,
        volume: this.soundLevel(url),
        rate: this.playbackRate,
        onEnd: () => {
          this.sounds = this.sounds.filter((other) => other !== entry);
          for (const listener of listeners) listener.run();
        },
      }),
    };
    this.sounds.push(entry);
    return entry.channel;
  }

  stopSound(url: string): void {
    for (const entry of this.sounds) if (entry.url === url) entry.channel.stop();
    this.sounds = this.sounds.filter((entry) => entry.url !== url);
  }

  /** Stops the sounds whose URL begins with `folder`, or all sounds. */
  stopAllSounds(folder = ''): void {
    for (const entry of this.sounds) if (entry.url.startsWith(folder)) entry.channel.stop();
    this.sounds = this.sounds.filter((entry) => !entry.url.startsWith(folder));
  }

  setMusicVolume(volume: number): void {
    this.musicVolume = volume;
    this.apply();
  }

  setSoundVolume(volume: number, url?: string): void {
    if (url) this.volumes.set(url, volume);
    else this.soundVolume = volume;
    this.apply();
  }

  get muted(): boolean {
    return this.allOff;
  }

  set muted(value: boolean) {
    this.allOff = value;
    if (value) this.stopAllSounds();
    this.apply();
  }

  get musicMuted(): boolean {
    return this.musicOff;
  }

  set musicMuted(value: boolean) {
    this.musicOff = value;
    this.apply();
  }

  get soundMuted(): boolean {
    return this.soundOff;
  }

  set soundMuted(value: boolean) {
    this.soundOff = value;
    if (value) this.stopAllSounds();
  }

  private musicLevel(): number {
    return this.musicOff || this.allOff ? 0 : this.musicVolume;
  }

  private soundLevel(url: string): number {
    return this.soundVolume * (this.volumes.get(url) ?? 1);
  }

  private apply(): void {
    if (this.music) this.music.channel.volume = this.musicLevel();
    for (const entry of this.sounds) entry.channel.volume = this.soundLevel(entry.url);
  }
}

export const sound = new Sound();
