import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SoundType } from '../../core/SoundType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { AudioChannel } from '../../engine/Platform';
import { sound } from '../../engine/Sound';
import { stage } from '../../engine/Stage';

/** Sound ids that windows pass when they open and close. These sounds are never played. */
const SILENT_SOUNDS = [101, 104];
/** Sound of a gained level. A hero can gain several levels within a second, so this sound stops the previous one. */
const LEVEL_UP_SOUND = 116;

/**
 * Plays sounds: of the interface, voices of heroes, and those of buildings. A new voice or building sound stops the
 * previous one (`MapSoundUrl`).
 */
export class SoundPlayer {
  /** Names of the voices and building sounds that are playing, by type. */
  static readonly MapSoundUrl: Record<number, Record<string, boolean>> = {
    [SoundType.HERO]: {},
    [SoundType.BUILD]: {},
  };
  static SoundPath = ['guide', 'hero', 'building', 'other'].map(
    (folder) => `${hostPage.resName || 'res'}/Audio/${folder}/`,
  );
  static SoundFormat = '.mp3';

  /** Plays a sound, but not while the page is hidden: a battle continues there. */
  static playSound(
    type: SoundType,
    name: string | number,
    loops = 1,
    complete?: Callback | null,
    startTime = 0,
  ): AudioChannel | null {
    if (!stage.shown) return null;
    return sound.playSound(SoundPlayer.urlOf(type, name), loops, complete ?? undefined, startTime);
  }

  /** Plays a sound of the table `AUDIO`. */
  static playSoundAudio(
    type: SoundType,
    audioId: number | string,
    loops = 1,
    complete?: Callback | null,
    startTime = 0,
  ): AudioChannel | null {
    const name = SoundPlayer.fileOf(audioId);
    return name ? SoundPlayer.playSound(type, name, loops, complete, startTime) : null;
  }

  /** Plays a sound of the interface, but not behind the loading screen. */
  static playOtherSound(audioId: number | string, _panelId: number | string = '', loops = 1): void {
    if (SILENT_SOUNDS.includes(Number(audioId))) return;
    const name = SoundPlayer.fileOf(audioId);
    const isSceneHidden = ManageBasis.PanelManage?.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (!name || isSceneHidden) return;
    if (Number(audioId) === LEVEL_UP_SOUND) sound.stopAllSounds(SoundPlayer.SoundPath[SoundType.OTHER]);
    SoundPlayer.playSound(SoundType.OTHER, name, loops);
  }

  static stopOtherSound(audioId: number | string): void {
    const name = SoundPlayer.fileOf(audioId);
    if (name) SoundPlayer.stopSound(SoundType.OTHER, name);
  }

  /** Plays one of the sentences that a hero speaks when he appears, and interrupts the previous hero. */
  static playHeroShowSound(heroId: number | string): AudioChannel | null {
    SoundPlayer.stopSoundByFlag(SoundType.HERO);
    const heroRow = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    const sentences = splitList(heroRow?.audio).filter((name) => name !== '0');
    if (!sentences.length) return null;
    const chosen = sentences[Math.floor(Math.random() * sentences.length)];
    return SoundPlayer.playTracked(SoundType.HERO, chosen);
  }

  /** Plays the sound of a building, and stops that of the previous one. */
  static playBuildSound(buildingId: number | string): AudioChannel | null {
    const name = TemplateReader.getTemplateById(TemplateReader.BUILD, buildingId)?.audio ?? '';
    if (!name) return null;
    SoundPlayer.stopSoundByFlag(SoundType.BUILD, name);
    const isPlaying = SoundPlayer.MapSoundUrl[SoundType.BUILD][name];
    return isPlaying ? null : SoundPlayer.playTracked(SoundType.BUILD, name);
  }

  static stopSound(type: SoundType, name: string | number): void {
    sound.stopSound(SoundPlayer.urlOf(type, name));
  }

  /** Stops the voices or building sounds that are playing, except the one called `keep`. */
  static stopSoundByFlag(type: SoundType, keep = ''): void {
    const playing = SoundPlayer.MapSoundUrl[type] ?? {};
    for (const name of Object.keys(playing)) {
      if (name === keep) continue;
      SoundPlayer.stopSound(type, name);
      delete playing[name];
    }
  }

  static stopAllSound(): void {
    sound.stopAllSounds();
    for (const playing of Object.values(SoundPlayer.MapSoundUrl))
      for (const name of Object.keys(playing)) delete playing[name];
  }

  /** Plays a sound once. Notes its name in `MapSoundUrl`, so that the next one can stop it. */
  private static playTracked(type: SoundType, name: string): AudioChannel | null {
    const playing = SoundPlayer.MapSoundUrl[type];
    const markEnded = () => delete playing[name];
    const channel = SoundPlayer.playSound(type, name, 1, Callback.of(null, markEnded));
    if (channel) playing[name] = true;
    return channel;
  }

  private static urlOf(type: SoundType, name: string | number): string {
    return `${SoundPlayer.SoundPath[type]}${name}${SoundPlayer.SoundFormat}`;
  }

  private static fileOf(audioId: number | string): string {
    return TemplateReader.getTemplateById(TemplateReader.AUDIO, audioId)?.filename ?? '';
  }

  static setSoundVolume(volume: number, type: SoundType = 0, name: string | number = 0): void {
    sound.setSoundVolume(volume, name ? SoundPlayer.urlOf(type, name) : undefined);
  }
}
