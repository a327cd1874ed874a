import type { UiComponent } from '../engine/ui/UiComponent';

export class PlayerHeadFrameLogic {
  private static _inst: PlayerHeadFrameLogic | null = null;

  static get inst(): PlayerHeadFrameLogic {
    return (PlayerHeadFrameLogic._inst ??= new PlayerHeadFrameLogic());
  }

  /** The head frame in use; 0 is none. */
  m_nCurID = 0;

  receiveLogin(): void {}

  clearData(): void {}

  /** A head with its frame: "own", or the ids of both joined by ":". */
  static updateHead(_component: UiComponent | null, _who = 'own'): void {}

  static sendGetInfo(): void {}
}
