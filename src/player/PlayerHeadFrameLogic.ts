import { ResConfig } from '../core/ResConfig';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from './CharData';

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
  static updateHead(component: UiComponent | null, who = 'own'): void {
    if (!component) return;
    const [head, frame] = who === 'own' ? [CharData.getHeadId, PlayerHeadFrameLogic.inst.m_nCurID] : who.split(':').map(Number);
    const picture = component.findChild('loader_content') as UiObject | null;
    if (picture && head > 0) picture.icon = ResConfig.getHeroHeadUrl(head);
    component.setPage('c_frame', frame > 0 ? 1 : 0);
    const border = component.findChild('lod_frame') as UiObject | null;
    if (border && frame > 0) border.icon = ResConfig.getHeroFrame(frame);
  }

  isShowRedDot(): boolean {
    return false;
  }

  static sendGetInfo(): void {}
}
