import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Tween } from '../../engine/Tween';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import type { CityCellData } from '../../worldmap/CityCellData';
import { type CityWarData, LINES } from './CityWarData';
import type { GroupLineData } from './GroupLineData';
import type { UiOf } from '../../engine/ui/UiComponent';

const COUNT_UP_MS = 600;
const GUARDS_TEXT = 101005;
/** Pixels between the city's name and its level. */
const LEVEL_GAP = 10;

/** Texts about both sides of a war: the city and its owner, and the numbers of groups. */
export class CityWarHead {
  /** Legion that held the city when the war was entered. */
  private firstHolder = 0;

  constructor(
    private readonly ui: UiOf<'CityWar/CityWarScene.com_ui'>,
    private readonly above: UiOf<'CityWar/CityWarScene.com_field.com_field_up'>,
  ) {}

  /** Called when a war was loaded, before `showCity` draws its city. */
  setCity(war: CityWarData, city: CityCellData | null): void {
    this.firstHolder = city?.m_nLegionID ?? 0;
    this.ui.getChild('com_head').getChild('txt_cityname').text = war.cityName;
  }

  /** Shows the city's level and the legion that holds the city. */
  showCity(war: CityWarData, city: CityCellData | null): void {
    const { ui } = this;
    const head = ui.getChild('com_head');

    // The level is to the right of the name. The name is centred, so the place depends on its length.
    const level = head.getChild('text_city_lv');
    level.text = TemplateReader.getLanguageById2(Text.LEVEL_SHORT, city?.m_cityLevel ?? 1);
    const name = head.getChild('txt_cityname');
    const visibleWidth = Math.min(name.width, name.textWidth);
    level.x = name.x + (name.width + visibleWidth) / 2 + LEVEL_GAP;

    const ownerId = city?.m_nLegionID ?? 0;
    const owner = LegionData.getLegionSimpleInfo(ownerId);
    ui.setPage('c_flag', !!owner);
    // In the tutorial's simulated war, rebels hold the city: only `war.defName` names them.
    const isTutorial = !!war.guideState;
    const legionName = isTutorial ? '' : owner?.strName;
    // `war.defName` was set when the war was entered. It is outdated if the city has another owner now.
    const isFirstOwner = ownerId === this.firstHolder;
    const nameInWar = isFirstOwner ? war.defName : '';
    // A city without an owner is defended only by its guards.
    head.getChild('txt_name_r').text = legionName || nameInWar || TemplateReader.getLanguageById(GUARDS_TEXT);
    if (!owner) return;
    LegionLogic.updateLeginFlag(ui.getChild('com_flag'), owner.strFlagInfo, IN_WINDOW, owner.nUID);
    ui.getChild('text_legion').text = owner.strIconName;
  }

  /** Shows how many groups each side has in all, and how many of them wait to enter each battle line. */
  numRefresh(war: CityWarData): void {
    const head = this.ui.getChild('com_head');
    head.getChild('txt_num_l').text = String(war.atkLeft);
    head.getChild('txt_num_r').text = String(war.defLeft);
    // The NPC groups of the defenders are counted apart.
    const { defNpcLeft: npcsLeft, defTotalNpc: npcCount } = war;
    head.getChild('txt_npcnum_r').text = npcCount ? `+ ${npcsLeft}/${npcCount}` : '';
    for (const line of LINES) {
      this.showWaiting('atk', line, war.atkLines[line]);
      this.showWaiting('def', line, war.defLines[line]);
    }
  }

  /** Shows how many groups wait for a battle line. If the player has a group among them, its leader is shown too. */
  private showWaiting(side: 'atk' | 'def', line: (typeof LINES)[number], groups: GroupLineData): void {
    const { num: count, icon: ownLeader } = groups;
    const waiting = this.above.getChild(`com_${side}_${(line + 1) as 1 | 2 | 3}`);
    waiting.visible = count > 0 || !!ownLeader;
    this.showCount(waiting.getChild('txt_num'), groups);
    waiting.setPage('c_own', !!ownLeader);
    waiting.getChild('loader_content').url = ownLeader ? ResConfig.getHeroHeadUrl(ownLeader) : '';
  }

  /** Shows a number of groups. If a skill has added groups, counts up to the new number. */
  private showCount(count: { text: string }, groups: GroupLineData): void {
    Tween.clearAll(groups);
    count.text = String(groups.num);
    if (!groups.aniplay) return;
    groups.aniplay = false;
    Tween.to(groups, { oldnum: groups.num }, COUNT_UP_MS).onUpdate = () =>
      (count.text = String(Math.round(groups.oldnum)));
  }
}
