import { explain } from '../../../core/explain';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { StarPage, type StarStep } from '../shared/StarPage';

const { ARMY_SOUL, ARMY_USESOUL, ARMY_LENGEDSOUL, ARMY_GODSOUL } = GameDataConfig;
const HIGHEST_TEXT = 202010;
const USE_SUBSTITUTES_TEXT = 204023;
const HELP_TEXT = 9900220;
const Block = { none: 0, awakening: 1, opening: 2 };
const EMPTY = 1;

/** Id of the item that can replace the souls of every troop type of a quality; 0 for none. */
function troopSubstitute(quality: number): number {
  const serves = (item: number) => Number(TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.data);
  return (
    [ARMY_GODSOUL, ARMY_LENGEDSOUL, ARMY_USESOUL].find((item) => serves(item) === quality) ??
    (quality <= serves(ARMY_SOUL) ? ARMY_SOUL : 0)
  );
}

/** Raises the star of a troop type. Stars open slots for its skills, and later awaken the skills. */
export class CampUI_Star extends StarPage<ArmyClassData, 'Hero3/HeroInfoUI_ArmyStar'> {
  constructor() {
    super('Hero3/HeroInfoUI_ArmyStar', ['silver', 'stones', 'souls']);
    this.name = 'CampUI_Star';
    const help = this.view.getChild('brtn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  protected override stepOf(troop: ArmyClassData): StarStep {
    const row = (star: number) =>
      TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, Math.min(star, GameDataConfig.HERO_STAR)) as
        | Record<string, unknown>
        | undefined;
    const next = row(troop.star + 1);
    const [silver = '', stones = ''] = splitPlaces(next?.[`cost${troop.quality}`]);
    return {
      souls: {
        own: Number(troop.armyData.needSoul),
        substitute: troopSubstitute(troop.quality),
        needed: this.atTop ? 0 : CampData.inst.getNumByStar(troop.star, troop),
      },
      silver,
      stones,
      props: [String(row(troop.star)?.prop ?? ''), String(next?.prop ?? '')],
    };
  }

  protected override drawName(troop: ArmyClassData): void {
    CampData.inst.getHeroNameCom(troop, this.view.getChild('com_heroname'));
  }

  protected override hasRedDot(troop: ArmyClassData): boolean {
    return CampData.inst.isCanUpStar(troop);
  }

  protected override drawSkills(troop: ArmyClassData): void {
    const { view } = this;
    const slot = CampData.inst.getNextJXSite(troop.star);
    const opening = CampData.inst.getNextStar(troop.star);
    if (this.atTop) view.setPage('c_skill', Block.none);
    else if (this.canAwaken) {
      view.setPage('c_skill', slot === -1 ? Block.none : Block.awakening);
      if (slot !== -1) this.showJX(troop, slot);
    } else {
      view.setPage('c_skill', opening > 0 ? Block.opening : Block.none);
      view.getChild('btn_skill_unlock').setPage('c_active', EMPTY);
      view.getChild('btn_skill_unlock').getChild('txt_mask').text = TemplateReader.getLanguageById(
        Text.OPENS_AT_STAR,
        opening,
      );
    }
  }

  /** Shows the skill that awakens next, in its forms before and after the awakening. */
  private showJX(troop: ArmyClassData, slot: number): void {
    const { view } = this;
    const skill = troop.skills[slot + 1] ?? 0;
    const star = CampData.inst.getNextJXSite(troop.star, 1);
    view.getChild('text_title').text = TemplateReader.getLanguageById(
      Text.AWAKENING_STAGE,
      star - GameDataConfig.HERO_WITHOUT_UPSKILL,
    );
    for (const [name, id] of [
      ['btn_skill', skill],
      ['btn_newSkill', 100 * Math.floor(skill / 100) + 2],
    ] as const) {
      view.getChild(name).setPage('c_lv', 1);
      ComSlot.setComSlot(view.getChild(name), `${ComSlot.A_SKILLS}:${id}:1`).setOnClick(true);
    }
  }

  // Requesting the next star

  override UpStar(): void {
    if (this.atTop) prompt(HIGHEST_TEXT);
    super.UpStar();
  }

  protected override isWaiting(): boolean {
    return this.atTop || Requests.isOpen(Proto.API.ProtoBarracks_BarracksUpgradeSoldierStarReq);
  }

  protected override question(_missing: number, substitute: string): string {
    return TemplateReader.getLanguageById(USE_SUBSTITUTES_TEXT, substitute);
  }

  protected override send(troop: ArmyClassData): void {
    CampLogic.sendBarracksUpgradeSoldierStar(troop.id);
  }
}
