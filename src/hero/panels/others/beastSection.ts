import { ComFunConfig } from '../../../core/ComFunConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { beastProps } from '../../../court/beastRules';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { fitTo } from '../detail/fitTo';
import { attributeLines, showAttributes } from '../shared/attributeLines';

type Beasts = Messages['ProtoHero.OtherPlayerMountInfo'];

/** The selected god beast of another player, and all beasts that he has awakened. */
export class HeroDtailsGodBeast extends Page<'Hero3/com_beast'> {
  constructor() {
    super('Hero3/com_beast');
  }

  /** Shows the selected beast with its skills, all awakened beasts, and the attributes that they give together. */
  show(beasts: Beasts): boolean {
    const { selMountId, allMountStar, allActMountId, mountIndex: sharedLevel } = beasts;
    const { view } = this;
    const beast = TemplateReader.getTemplateById(TemplateReader.HORSE, selMountId);
    if (!beast) return false;
    const star = allMountStar[selMountId] ?? 0;
    // All beasts of a player share one level.
    const levelRow = TemplateReader.getTemplateById(TemplateReader.HORSELV, sharedLevel);
    view.getChild('lod_beast').url = ResConfig.getHourseHeadUrl(beast.id);
    view.getChild('text_beast_name').text = TemplateReader.getLanguageById2(
      Text.NAME_AND_TIER,
      beast.name,
      levelRow?.lv ?? 1,
    );
    view.getChild('com_star').setPage('c_star', star);
    const openSkills = checkSkill(beasts, beast.sk);
    this.showSkills(openSkills, beast.id, star);

    const awakenedList = view.getChild('list_beast');
    awakenedList.itemRenderer = (index: number, slot: UiComponent) =>
      void ComSlot.setComSlot(slot, `${ComSlot.HORSE}:${allActMountId[index]}:0`, false).setOnClick(false);
    awakenedList.numItems = allActMountId.length;

    const attributeList = view.getChild('list_prop1');
    showAttributes(attributeList, attributeLines([levelRow?.prop, ...getHorseProp(beasts)]));
    attributeList.resizeToFit();
    // The page ends below this list.
    fitTo(this, attributeList);
    return true;
  }

  /** Shows the skills of the selected beast. A tap on its extra skill also explains how stars improve that skill. */
  private showSkills(skills: ReturnType<typeof checkSkill>, beast: number, star: number): void {
    const list = this.view.getChild('list_beast_skill');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_beast.list_beast_skill_item'>) => {
      const { id, level, isExtra } = skills[index];
      const skill = item.getChild('com_skill');
      skill.setPage('c_main', isExtra);
      const slot = skill.getChild('comSlot');
      const opensUsualPopup = !isExtra;
      ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${id}:${level}`, level > 0).setOnClick(opensUsualPopup);
      if (isExtra)
        slot.onClick(this, () =>
          openPanel(PanelManageIdx.VIEW_GODBEAST_EX_SKILLPOP, { star, horseId: beast, skillId: id }),
        );
    };
    list.numItems = skills.length;
  }
}

/**
 * The skills of the selected beast: first the extra skill that its stars have opened, then those with a level.
 * `usualSkills` has the form "kind:skill|skill|…", and `mountSkLvList` their levels in the same order.
 */
function checkSkill({ selMountId, allMountStar, mountSkLvList }: Beasts, usualSkills: string) {
  const star = allMountStar[selMountId] ?? 0;
  const [extra] = (ComFunConfig.getHorseExtraskill(selMountId) ?? []).filter((skill) => skill.star <= star);
  const ids = splitPlaces(usualSkills.split(':')[1], '|').map(Number);
  return [
    ...(extra ? [{ id: extra.skId, level: star, isExtra: true }] : []),
    ...mountSkLvList.flatMap((level, index) => (level ? [{ id: ids[index], level, isExtra: false }] : [])),
  ];
}

/** The attributes of all beasts that the player has awakened. */
function getHorseProp({ allActMountId, allMountStar }: Beasts): string[] {
  const stars = TemplateReader.getTemplateArray(TemplateReader.HORSESTAR);
  return allActMountId.flatMap((id) => {
    const row = TemplateReader.getTemplateById(TemplateReader.HORSE, id);
    return row ? [beastProps(row, stars, allMountStar[id] ?? 0), row.rareprop] : [];
  });
}
