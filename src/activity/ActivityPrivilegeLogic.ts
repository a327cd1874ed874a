import { ceilSafe } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';

export class ActivityPrivilegeLogic {
  private static _inst: ActivityPrivilegeLogic | null = null;

  static get inst(): ActivityPrivilegeLogic {
    return (ActivityPrivilegeLogic._inst ??= new ActivityPrivilegeLogic());
  }

  m_data: { open: boolean } = { open: false };

  receiveLogin(): void {}

  clearData(): void {}

  /** Building and research take less time while the card is active. */
  static getBuildRYTXLevelupTime(seconds: number): number {
    return shortened(seconds, 0);
  }

  static getTechRYTXLevelupTime(seconds: number): number {
    return shortened(seconds, 1);
  }

  static isRYTX(): boolean {
    return false;
  }

  static sendGetInfo(): void {}

  static sendFreeGloryPrivilege(): void {}
}

/** By one of the two shares, in per cent. */
function shortened(seconds: number, which: 0 | 1): number {
  const cut = Number(TemplateReader.getGameConfig(108040).split(',')[which]) || 0;
  return ceilSafe((seconds * (100 - cut)) / 100);
}
