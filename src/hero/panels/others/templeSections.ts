import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList, splitPlaces } from '../../../core/splitList';
import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { ARTIFACTS, artifactSums, isSkillStone, propText, SITES } from '../../../court/artifactRules';
import { beastProps } from '../../../court/beastRules';
import { attributesAt } from '../../../court/artifactLevels';
import { artifactRow } from '../../../court/artifactProps';
import { TempleArtifactLogic } from '../../../court/TempleArtifactLogic';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import type { UiList } from '../../../engine/ui/UiList';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { fitTo } from '../detail/fitTo';
import { attributeLines, showAttributes } from '../phantom/cards';

const GAP = 10;

const HEADING = 32;

/** Places lists one below the other, some with a heading, each as high as its rows. Empty lists are hidden. */
export function stack(page: Page, top: number, ...parts: (UiList | [heading: UiObject, list: UiList])[]): void {
  const lists = parts.map((part) => (Array.isArray(part) ? part[1] : part));
  let y = top;
  for (const [i, list] of lists.entries()) {
    const part = parts[i];
    const heading = Array.isArray(part) ? part[0] : null;
    list.visible = list.numItems > 0;
    if (heading) {
      heading.visible = list.visible;
      heading.y = y;
      if (list.visible) y += HEADING;
    }
    list.y = y;
    if (!list.visible) continue;
    list.resizeToFit();
    y += list.height + GAP;
  }
  fitTo(page, lists.findLast(({ visible }) => visible) ?? lists[0]);
}

// God beasts

type Mounts = Messages['ProtoHero.OtherPlayerMountInfo'];

/** The selected god beast of another player, and all beasts that he has awakened. */
export class HeroDtailsGodBeast extends Page<'Hero3/com_beast'> {
  constructor() {
    super('Hero3/com_beast');
  }

  show(mounts: Mounts): boolean {
    const { selMountId, allMountStar, allActMountId, mountIndex } = mounts;
    const { view } = this;
    const beast = TemplateReader.getTemplateById(TemplateReader.HORSE, selMountId);
    if (!beast) return false;
    const star = allMountStar[selMountId] ?? 0;
    const tier = TemplateReader.getTemplateById(TemplateReader.HORSELV, mountIndex);
    view.getChild('lod_beast').url = ResConfig.getHourseHeadUrl(beast.id);
    view.getChild('text_beast_name').text = TemplateReader.getLanguageById2(
      Text.NAME_AND_TIER,
      beast.name,
      tier?.lv ?? 1,
    );
    view.getChild('com_star').setPage('c_star', star);
    const skills = checkSkill(mounts, beast.sk);
    const list = view.getChild('list_beast_skill');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_beast.list_beast_skill_item'>) => {
      const { id, level, isExtra } = skills[index];
      const skill = item.getChild('com_skill');
      skill.setPage('c_main', isExtra);
      const slot = skill.getChild('comSlot');
      ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${id}:${level}`, level > 0).setOnClick(!isExtra);
      if (isExtra)
        slot.onClick(this, () =>
          openPanel(PanelManageIdx.VIEW_GODBEAST_EX_SKILLPOP, { star, horseId: beast.id, skillId: id }),
        );
    };
    list.numItems = skills.length;
    const all = view.getChild('list_beast');
    all.itemRenderer = (index: number, slot: UiComponent) =>
      void ComSlot.setComSlot(slot, `${ComSlot.HORSE}:${allActMountId[index]}:0`, false).setOnClick(false);
    all.numItems = allActMountId.length;
    const sums = view.getChild('list_prop1');
    showAttributes(sums, attributeLines([tier?.prop, ...getHorseProp(mounts)]));
    sums.resizeToFit();
    fitTo(this, sums);
    return true;
  }
}

/** The skills of the beast. The extra skill that its stars have opened comes first. */
function checkSkill({ selMountId, allMountStar, mountSkLvList }: Mounts, learned: string) {
  const star = allMountStar[selMountId] ?? 0;
  const [extra] = (ComFunConfig.getHorseExtraskill(selMountId) ?? []).filter((skill) => skill.star <= star);
  const ids = splitPlaces(learned.split(':')[1], '|').map(Number);
  return [
    ...(extra ? [{ id: extra.skId, level: star, isExtra: true }] : []),
    ...mountSkLvList.flatMap((level, i) => (level ? [{ id: ids[i], level, isExtra: false }] : [])),
  ];
}

/** The attributes of all beasts that the player has awakened. */
function getHorseProp({ allActMountId, allMountStar }: Mounts): string[] {
  const stars = TemplateReader.getTemplateArray(TemplateReader.HORSESTAR);
  return allActMountId.flatMap((id) => {
    const row = TemplateReader.getTemplateById(TemplateReader.HORSE, id);
    return row ? [beastProps(row, stars, allMountStar[id] ?? 0), row.rareprop] : [];
  });
}

// Artifacts

type Artifacts = Messages['ProtoHero.OtherPlayerWeaponInfo'];
type Item = RowOf<typeof TemplateReader.ITEM>;
const REALMS = ['list_gow_prop1', 'list_gow_prop2', 'list_gow_prop3'] as const;

enum StoneState {
  LOCKED,
  SET,
  EMPTY = 3,
}

/** The artifacts of another player with their stones and attributes. */
export class HeroDetailsTempleArtifact extends Page<'Hero3/com_godw'> {
  private stones = new Map<number, Item>();
  private lv = 0;

  constructor() {
    super('Hero3/com_godw');
  }

  show(info: Artifacts, playerlv: number): void {
    const { view } = this;
    this.lv = playerlv;
    this.stones = new Map(
      info.weaponInfos.flatMap(({ weaponId, stoneUid }) => {
        const stone = TemplateReader.getTemplateById(TemplateReader.ITEM, num(stoneUid));
        return stone ? [[weaponId, stone]] : [];
      }),
    );
    showAttributes(view.getChild('list_text'), attributeLines(attributesAt(info.lv)));
    const open = ARTIFACTS.filter((id) => TempleArtifactLogic.getArtiLvById(id) <= playerlv);
    REALMS.forEach((name, realm) =>
      showAttributes(
        view.getChild(name),
        attributeLines(open.filter((id) => (id / 100 - 1) % 3 === realm).map((id) => this.propsOf(id))),
      ),
    );
    const list = view.getChild('list_god_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_godw.list_god_item_item'>) =>
      this.drawArtifact(open[index], item, info);
    list.numItems = open.length;
    stack(this, 42, view.getChild('list_text'), ...REALMS.map((name) => view.getChild(name)), list);
  }

  private stonesIn(artifact: number): Item[] {
    return SITES.flatMap((site) => this.stones.get(artifact + site) ?? []);
  }

  private propsOf(artifact: number): string {
    const stones = this.stonesIn(artifact).map(({ funid, data }) => ({ kind: funid, data }));
    return propText(artifactSums(artifactRow(artifact)!, stones));
  }

  /** Level of the artifact's skill, which the stone that teaches the skill determines; 1 without such a stone. */
  private getRealLv(artifact: number): number {
    const teacher = this.stonesIn(artifact).find(({ funid }) => isSkillStone(funid));
    return teacher ? teacher.level + 1 : 1;
  }

  private drawArtifact(
    id: number,
    item: UiOf<'Hero3/com_godw.list_god_item_item'>,
    { skillIds, weaponStar }: Artifacts,
  ): void {
    const row = artifactRow(id)!;
    const star = weaponStar[id] ?? 0;
    item.getChild('lod_icon').url = `res/Icon/Temple/${id}.png`;
    const numeral = GameDataConfig.CHINA_NUM[star - 1];
    item.getChild('text_godw_name').text = star
      ? TemplateReader.getLanguageById2(Text.NAME_AND_STAR, row.name, TemplateReader.getLanguageById(String(numeral)))
      : row.name;
    const list = item.getChild('list_stone');
    list.itemRenderer = (index: number, slot: UiOf<'Hero3/com_godw.list_god_item_item.list_stone_item'>) =>
      this.drawStone(id + SITES[index], slot);
    list.numItems = SITES.length;
    const first = Number(splitList(row.skill)[0]?.split(':')[1]) || 0;
    // If the player has learned another skill of the same kind, shows that skill instead of the artifact's first one.
    const kindOf = (skill: number) => Math.floor(skill / 100);
    const [skill, level] = Object.entries(skillIds).find(([learned]) => kindOf(Number(learned)) === kindOf(first)) ?? [
      first,
      this.getRealLv(id),
    ];
    ComSlot.setComSlot(item.getChild('com_skill').getChild('comSlot'), `${ComSlot.T_SKILLS}:${skill}:${level}`);
  }

  private drawStone(site: number, slot: UiOf<'Hero3/com_godw.list_god_item_item.list_stone_item'>): void {
    const stone = this.stones.get(site);
    const needed = artifactRow(site)?.needlv ?? 0;
    slot.setPage('c_state', stone ? StoneState.SET : needed > this.lv ? StoneState.LOCKED : StoneState.EMPTY);
    slot.getChild('text_limite').text = TemplateReader.getLanguageById2(Text.FROM_LEVEL, needed);
    slot.offAll(this);
    if (!stone) return;
    slot.getChild('lod_godWeapon').url = ResConfig.getUItemIconUrl(stone.id);
    slot.getChild('text_num').text = String(stone.level);
    slot.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${ComSlot.ITEM}:${stone.id}:0` }),
    );
  }
}
