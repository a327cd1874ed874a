import { hostPage } from './hostPage';

/** Settings of this build. The settings for app store reviews and for the SDK can also change while the client runs. */
export class GameConfig {
  static readonly LanguageVersion_ZH_CN = 'zh_cn';
  static readonly LanguageVersion_ZH_HK = 'zh_hk';
  static readonly LanguageVersion_ES_ES = 'es_es';

  static readonly width = 1334;
  static readonly height = 750;
  static readonly scaleMode: 'fixedauto' | 'exactfit' = 'fixedauto';
  /** 'horizontal' rotates the picture on phones that are held upright. */
  static readonly screenMode: 'none' | 'horizontal' = 'horizontal';
  static readonly alignV = 'middle';
  static readonly alignH = 'center';
  static readonly exportSceneToJson = false;
  static readonly debug = false;
  static readonly physicsDebug = false;
  static readonly stat = false;

  /** Set by `GAME_LANGUAGE` at build time. English builds use `LanguageVersion_ES_ES`. */
  static language: string = import.meta.env?.GAME_LANGUAGE || GameConfig.LanguageVersion_ES_ES;
  /**
   * Whether the SDK of the publishing channel (the platform that offers the game) is used: 0 no, 1 yes, 2 decided at
   * start-up.
   */
  static isUseSdk = 2;
  /** Whether an app store is reviewing this client. Some game features and panels are closed then. */
  static iosVerify = false;
  static iosVerifyOther = false;
  static andVerify = false;
  static opserview = 0;
  static isShowLog = false;
  /** Debug mode in builds for developers, 0 for off. Modes 1 and 2 open the panel with debug messages. */
  static debugMsg: number = 0;
  /** Whether the tutorial is switched on. */
  static guideValid = true;
  /**
   * Hours by which the server's calendar is ahead of UTC. All daily rules use this value. The server sends it at each
   * login.
   */
  static serverZone = Number(hostPage.serverZone) || 0;
}
