import { GameLocalStorage } from '../../core/GameLocalStorage';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneMusicType } from '../../core/SceneMusicType';
import { SceneType } from '../../core/SceneType';
import { SoundType } from '../../core/SoundType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { AudioChannel } from '../../engine/Platform';
import { sound } from '../../engine/Sound';
import { stage } from '../../engine/Stage';
import { storage } from '../../engine/Storage';

interface SceneMusic {
  ID: number;
  music: string;
}

/** Sound ids that windows pass when they open and close. These sounds are never played. */
const SILENT_SOUNDS = [101, 104];
/** Sound of a gained level. A hero can gain several levels within a second, so this sound stops the previous one. */
const LEVEL_UP_SOUND = 116;
/** Keys of the latest settings on this device. The value is 1 while music or sounds are off. */
const MUSIC_OFF_KEY = 'lastMusicOff';
const SOUND_OFF_KEY = 'lastSoundOff';

/** Plays the client's music and sounds. */
export class QF_SoundManager {
  /** Scene or occasion whose music plays: a `SceneType` or `SceneMusicType`. */
  static CurrSceneMisic = -1;
  /** Names of the voices and building sounds that are playing, by type. */
  static readonly MapSoundUrl: Record<number, Record<string, boolean>> = {
    [SoundType.HERO]: {},
    [SoundType.BUILD]: {},
  };
  static SoundPath = ['guide', 'hero', 'building', 'other'].map(
    (folder) => `${hostPage.resName || 'res'}/Audio/${folder}/`,
  );
  static MusicUrl = `${hostPage.resName || 'res'}/Audio/`;
  static SoundFormat = '.mp3';
  /** Music by scene. Scenes without an entry have no music. */
  static SceneMusic: SceneMusic[] = [
    { ID: SceneMusicType.LOGIN, music: 'login' },
    { ID: SceneType.HOME, music: 'home' },
    { ID: SceneType.WMAP, music: 'map' },
    { ID: SceneType.RMAP, music: 'field' },
    { ID: SceneType.HEGEMONY, music: 'field' },
    { ID: SceneMusicType.CITYBATTLE, music: '302' },
  ];
  static CrossSceneMusic: SceneMusic[] = QF_SoundManager.SceneMusic;

  private static battleMusic = '';
  private static watching = false;

  static get inst(): typeof QF_SoundManager {
    return QF_SoundManager;
  }

  // Music

  /** Plays the music of a scene. The music of a battle depends on its place, so the caller names the file. */
  static playerMusic(scene: number, battleMusic: string | number = ''): void {
    QF_SoundManager.watchPage();
    QF_SoundManager.CurrSceneMisic = scene;
    QF_SoundManager.battleMusic = String(battleMusic || '');
    const url = QF_SoundManager.wantedMusic();
    if (!url) sound.stopMusic();
    else if (stage.focused) sound.playMusic(url);
  }

  /** The file with the music of a scene. During a season (contest of four servers), scenes can have other music. */
  static getSceneMusicData(scene: number): string | undefined {
    const isSeason = ManageBasis.CrossServerLogic?.isCrossService();
    const allMusic = isSeason ? QF_SoundManager.CrossSceneMusic : QF_SoundManager.SceneMusic;
    return allMusic.find(({ ID }) => ID === scene)?.music;
  }

  static stopMusic(): void {
    sound.stopMusic();
  }

  private static wantedMusic(): string {
    const { CurrSceneMisic: scene, battleMusic } = QF_SoundManager;
    const name = scene === SceneMusicType.BATTLE ? battleMusic : QF_SoundManager.getSceneMusicData(scene);
    return name ? `${QF_SoundManager.MusicUrl}${name}.mp3` : '';
  }

  /**
   * Pauses the music while the window has no focus. Music that was requested meanwhile starts when the focus returns.
   * Sounds stop when the page is hidden.
   */
  private static watchPage(): void {
    if (QF_SoundManager.watching) return;
    QF_SoundManager.watching = true;
    stage.on('blur', QF_SoundManager, () => sound.pauseMusic());
    stage.on('focus', QF_SoundManager, () => {
      const isMusicOn = Number(GameLocalStorage.getItem('music') ?? 1) === 1;
      if (!isMusicOn) return;
      const url = QF_SoundManager.wantedMusic();
      if (url && url !== sound.musicUrl) sound.playMusic(url);
      else sound.resumeMusic();
    });
    stage.on('visibility', QF_SoundManager, () => {
      if (!stage.shown) QF_SoundManager.stopAllSound();
    });
  }

  // Sounds

  /** Plays a sound, but not while the page is hidden: a battle continues there. */
  static playSound(
    type: SoundType,
    name: string | number,
    loops = 1,
    complete?: Callback | null,
    startTime = 0,
  ): AudioChannel | null {
    if (!stage.shown) return null;
    return sound.playSound(QF_SoundManager.urlOf(type, name), loops, complete ?? undefined, startTime);
  }

  /** Plays a sound of the table `AUDIO`. */
  static playSoundAudio(
    type: SoundType,
    audioId: number | string,
    loops = 1,
    complete?: Callback | null,
    startTime = 0,
  ): AudioChannel | null {
    const name = QF_SoundManager.fileOf(audioId);
    return name ? QF_SoundManager.playSound(type, name, loops, complete, startTime) : null;
  }

  /** Plays a sound of the interface, but not behind the loading screen. */
  static playOtherSound(audioId: number | string, _panelId: number | string = '', loops = 1): void {
    if (SILENT_SOUNDS.includes(Number(audioId))) return;
    const name = QF_SoundManager.fileOf(audioId);
    const isSceneHidden = ManageBasis.PanelManage?.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (!name || isSceneHidden) return;
    if (Number(audioId) === LEVEL_UP_SOUND) sound.stopAllSounds(QF_SoundManager.SoundPath[SoundType.OTHER]);
    QF_SoundManager.playSound(SoundType.OTHER, name, loops);
  }

  static stopOtherSound(audioId: number | string): void {
    const name = QF_SoundManager.fileOf(audioId);
    if (name) QF_SoundManager.stopSound(SoundType.OTHER, name);
  }

  /** Plays one of the sentences that a hero speaks when he appears, and interrupts the previous hero. */
  static playHeroShowSound(heroId: number | string): AudioChannel | null {
    QF_SoundManager.stopSoundByFlag(SoundType.HERO);
    const heroRow = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    const sentences = splitList(heroRow?.audio).filter((name) => name !== '0');
    if (!sentences.length) return null;
    const chosen = sentences[Math.floor(Math.random() * sentences.length)];
    return QF_SoundManager.playTracked(SoundType.HERO, chosen);
  }

  /** Plays the sound of a building, and stops that of the previous one. */
  static playBuildSound(buildingId: number | string): AudioChannel | null {
    const name = TemplateReader.getTemplateById(TemplateReader.BUILD, buildingId)?.audio ?? '';
    if (!name) return null;
    QF_SoundManager.stopSoundByFlag(SoundType.BUILD, name);
    const isPlaying = QF_SoundManager.MapSoundUrl[SoundType.BUILD][name];
    return isPlaying ? null : QF_SoundManager.playTracked(SoundType.BUILD, name);
  }

  static stopSound(type: SoundType, name: string | number): void {
    sound.stopSound(QF_SoundManager.urlOf(type, name));
  }

  /** Stops the voices or building sounds that are playing, except the one called `keep`. */
  static stopSoundByFlag(type: SoundType, keep = ''): void {
    const playing = QF_SoundManager.MapSoundUrl[type] ?? {};
    for (const name of Object.keys(playing)) {
      if (name === keep) continue;
      QF_SoundManager.stopSound(type, name);
      delete playing[name];
    }
  }

  static stopAllSound(): void {
    sound.stopAllSounds();
    for (const playing of Object.values(QF_SoundManager.MapSoundUrl))
      for (const name of Object.keys(playing)) delete playing[name];
  }

  static stopAll(): void {
    QF_SoundManager.stopAllSound();
    sound.stopMusic();
  }

  /** Plays a sound once. Notes its name in `MapSoundUrl`, so that the next one can stop it. */
  private static playTracked(type: SoundType, name: string): AudioChannel | null {
    const playing = QF_SoundManager.MapSoundUrl[type];
    const markEnded = () => delete playing[name];
    const channel = QF_SoundManager.playSound(type, name, 1, Callback.of(null, markEnded));
    if (channel) playing[name] = true;
    return channel;
  }

  private static urlOf(type: SoundType, name: string | number): string {
    return `${QF_SoundManager.SoundPath[type]}${name}${QF_SoundManager.SoundFormat}`;
  }

  private static fileOf(audioId: number | string): string {
    return TemplateReader.getTemplateById(TemplateReader.AUDIO, audioId)?.filename ?? '';
  }

  // Volumes, and muting music and sounds

  static setMusicVolume(volume: number): void {
    sound.setMusicVolume(volume);
  }

  static setSoundVolume(volume: number, type: SoundType = 0, name: string | number = 0): void {
    sound.setSoundVolume(volume, name ? QF_SoundManager.urlOf(type, name) : undefined);
  }

  static set GameVolume(volume: number) {
    sound.setMusicVolume(volume);
    sound.setSoundVolume(volume);
  }

  static get musicVolume(): number {
    return sound.musicVolume;
  }

  static get soundVolume(): number {
    return sound.soundVolume;
  }

  static get muted(): boolean {
    return sound.muted;
  }

  static set muted(value: boolean) {
    if (value) QF_SoundManager.stopAllSound();
    sound.muted = value;
  }

  /**
   * Uses the latest settings on this device. The login screen plays music and sounds before the player, and with him his
   * own settings, are known.
   */
  static restoreLastSettings(): void {
    sound.musicMuted = storage.getText(MUSIC_OFF_KEY) === '1';
    sound.soundMuted = storage.getText(SOUND_OFF_KEY) === '1';
  }

  static get soundMuted(): boolean {
    return sound.soundMuted;
  }

  static set soundMuted(value: boolean) {
    if (value) QF_SoundManager.stopAllSound();
    sound.soundMuted = value;
    storage.setText(SOUND_OFF_KEY, value ? '1' : '0');
  }

  static get musicMuted(): boolean {
    return sound.musicMuted;
  }

  static set musicMuted(value: boolean) {
    sound.musicMuted = value;
    storage.setText(MUSIC_OFF_KEY, value ? '1' : '0');
    if (!value && QF_SoundManager.CurrSceneMisic > 0)
      QF_SoundManager.playerMusic(QF_SoundManager.CurrSceneMisic, QF_SoundManager.battleMusic);
  }

  static get playbackRate(): number {
    return sound.playbackRate;
  }

  static set playbackRate(value: number) {
    sound.playbackRate = value;
  }
}
