/*
 * Supplies the troop-specific steps that `LevelPage` calls: where names, level rows and attributes
 * come from, when a red dot is due, and which request to send. `send` stores the troop's level and
 * attributes in `CampData.inst` before the request goes out, and `lastRequest` later reads that
 * level back, so the two depend on the same shared fields.
 */
import { GameDataConfig } from '../../../core/GameDataConfig';
import { Requests } from '../../../core/Requests';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { LevelPage, type LevelRow, playerExperience, type Source } from '../shared/LevelPage';

const PLAYER_LEVEL_FIRST_TEXT = 209024;

/** The page that raises the level of a troop type. */
export class CampUI_UP extends LevelPage<ArmyClassData> {
  constructor() {
    super();
    this.name = 'CampUI_UP';
  }

  protected override drawName(troop: ArmyClassData): void {
    CampData.inst.getHeroNameCom(troop, this.view.getChild('com_heroname'));
  }

  protected override levelText(level: number): string {
    return (TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(level)).trim();
  }

  /**
   * A level without a template row gives 0 experience and no attributes. An `exp` that is missing
   * or not a number also becomes 0.
   */
  protected override rowOf(level: number): LevelRow {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMYLV, level);
    return { exp: Number(row?.exp) || 0, props: row ? CampData.inst.getItProp(row) : {} };
  }

  protected override attributesOf(troop: ArmyClassData): Record<string, number> {
    return troop.prop;
  }

  protected override hasRedDot(troop: ArmyClassData): boolean {
    return CampData.inst.isUpLevel(troop);
  }

  /** Experience books or, if the troops have the player's level, experience for the player. */
  protected override missingSource(troop: ArmyClassData): Source | null {
    // Books come first: without any, the levels are not compared. Otherwise troops at level 20
    // lack nothing while the player has level 21, but need player experience once he has level 20
    // or less.
    if (!CampData.inst.getAllExp()) return { itemID: GameDataConfig.LEVEL_UP_BOOK_1 };
    return troop.lv < CharData.lv ? null : playerExperience(PLAYER_LEVEL_FIRST_TEXT);
  }

  protected override send(troop: ArmyClassData, all: boolean): void {
    const { inst } = CampData;
    // Must precede the request, while `troop` still has its old level.
    inst.heroPreviousLv = troop.lv;
    inst.lastAttibute = troop.prop;
    // 0 asks for all levels at once and 1 for a single one; `lastRequest` tests `continuousUp` for
    // the same 0.
    CampLogic.sendBarracksUpgrade(troop.id, all ? 0 : 1);
  }

  protected override isWaiting(): boolean {
    return Requests.isOpen(Proto.API.ProtoBarracks_BarracksUpgradeSoldierReq);
  }

  protected override lastRequest(): { from: number; all: boolean } {
    return { from: CampData.inst.heroPreviousLv, all: CampData.inst.continuousUp === 0 };
  }
}
