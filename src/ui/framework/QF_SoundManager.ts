import { GameLocalStorage } from '../../core/GameLocalStorage';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { SceneMusicType } from '../../core/SceneMusicType';
import { SceneType } from '../../core/SceneType';
import { sound } from '../../engine/Sound';
import { stage } from '../../engine/Stage';
import { storage } from '../../engine/Storage';
import { SoundPlayer } from './SoundPlayer';

interface SceneMusic {
  ID: number;
  music: string;
}

/**
 * Keys of the latest settings on this device, for the login screen. The value is 1 while music or sounds are off. After the
 * login, the player's own settings `music` and `sound` in `GameLocalStorage` count.
 */
const MUSIC_OFF_KEY = 'lastMusicOff';
const SOUND_OFF_KEY = 'lastSoundOff';

/**
 * Plays the music of the scenes and, as a `SoundPlayer`, the sounds. Volumes and muting are settings of the player, of
 * which this device keeps the latest ones.
 */
export class QF_SoundManager extends SoundPlayer {
  /** Scene or occasion whose music plays: a `SceneType` or `SceneMusicType`. -1 before the first music. */
  static CurrSceneMisic = -1;
  static MusicUrl = `${hostPage.resName || 'res'}/Audio/`;
  /** Music by scene. Scenes without an entry have no music. */
  static SceneMusic: SceneMusic[] = [
    { ID: SceneMusicType.LOGIN, music: 'login' },
    { ID: SceneType.HOME, music: 'home' },
    { ID: SceneType.WMAP, music: 'map' },
    { ID: SceneType.RMAP, music: 'field' },
    { ID: SceneType.HEGEMONY, music: 'field' },
    { ID: SceneMusicType.CITYBATTLE, music: '302' },
  ];
  /** The same for a season (contest of four servers). */
  static CrossSceneMusic: SceneMusic[] = QF_SoundManager.SceneMusic;

  /** The music of the current battle. */
  private static battleMusic = '';
  /** Whether `watchPage` has been called. */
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

  /** The file that should play now, even if the window has no focus. '' for none. */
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

  static stopMusic(): void {
    sound.stopMusic();
  }

  /** Stops the music and all sounds. */
  static stopAll(): void {
    QF_SoundManager.stopAllSound();
    sound.stopMusic();
  }

  // Volumes, and muting music and sounds

  static setMusicVolume(volume: number): void {
    sound.setMusicVolume(volume);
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

  /** Silences music and sounds, whatever their own settings `musicMuted` and `soundMuted` are. */
  static get muted(): boolean {
    return sound.muted;
  }

  static set muted(value: boolean) {
    if (value) QF_SoundManager.stopAllSound();
    sound.muted = value;
  }

  /**
   * Uses the latest settings on this device. The login screen plays music and sounds before the player, and with him
   * his own settings, are known.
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
    const hasScene = QF_SoundManager.CurrSceneMisic > 0;
    if (!value && hasScene) QF_SoundManager.playerMusic(QF_SoundManager.CurrSceneMisic, QF_SoundManager.battleMusic);
  }

  static get playbackRate(): number {
    return sound.playbackRate;
  }

  static set playbackRate(value: number) {
    sound.playbackRate = value;
  }
}
