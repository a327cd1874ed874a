import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { splitPlaces } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { stage } from '../engine/Stage';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionSkillData } from './LegionSkillData';
import type { LegionSkillLevelupData } from './LegionSkillLevelupData';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { effectOf } from './skillEffect';
import { gainLines } from './donationGains';
import { SkillStatus, skillOf, statusOf, updateSkillIconCom } from './skillCard';

const HELP_TEXT = 9900126;
const NONE_LEFT_TEXT = 601084;
const LEFT_TEXT = 601078;
const ENOUGH_TEXT = 108275;
const TOO_FEW_TEXT = 108276;
const ASK_GOLD_TEXT = 601346;
const TOO_FEW_SOUND = 110;
/** Sizes of a donation. */
const TIERS = [1, 2, 3] as const;
export type Tier = (typeof TIERS)[number];
export type Level = TableRows['FACTION_SKILL_LV'];

/**
 * Details of a legion skill, and three buttons for a small, a middle and a large donation (`Tier`). Each level of a
 * skill is a table row with the prices (`cost1` to `cost3`) and with what donations bring.
 *
 * `donate` asks before gold is spent, and `send` sends the donation. When the server has confirmed it, its gains float
 * up, and `update` shows the skill's new experience.
 */
export class LegionSkillLevelup extends QF_Window<'Legion/LegionSkillLevelup'> {
  private skill!: LegionSkillData;

  constructor() {
    super('Legion/LegionSkillLevelup');
    const { view } = this;
    for (const tier of TIERS) view.getChild(`btn_donate_${(tier - 1) as 0}`).onClick(this, () => this.donate(tier));
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
    const log = view.getChild('list_log');
    log.setRenderer(this, (index: number, item: UiOf<'Legion/LegionSkillLevelup.list_log_item'>) => {
      item.getChild('text_des').text = this.skill.m_aryLog[index];
    });
  }

  /** Shows a skill and requests its earlier donations. */
  override onDisplay(record: LegionSkillLevelupData): boolean {
    super.onDisplay(record);
    this.skill = skillOf(record.skillID);
    LegionLogic.sendGetSkillLog(record.skillID);
    this.update();
    for (const event of [
      GameEventType.LEGION_SKILL_UPDATE,
      GameEventType.LEGION_SKILL_LOG_UPDATE,
      GameEventType.LEGION_UPDATE,
    ])
      GameEventManager.on(event, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override socketReconnect(): void {
    LegionLogic.sendGetSkillLog(this.skill.m_nID);
  }

  /** Shows the skill's levels, the buttons to donate to it, and the earlier donations. */
  update(): void {
    const { view } = this;
    // The legion may have unlocked the skill meanwhile: then its data are in a new object.
    const skill = (this.skill = skillOf(this.skill.m_nID));
    const status = statusOf(skill);
    const isLockedByOfficers = skill.m_nState === 0;
    const hasDonationsLeft = LegionData.getSurplusDonateCount() > 0;
    const canDonate = status === SkillStatus.OPEN && !isLockedByOfficers && hasDonationsLeft;
    updateSkillIconCom(view.getChild('com_skill'), skill);
    view.setPage('status', status);

    // The skill's effect now and at the next level, and its experience for that level.
    const { m_nID, m_nLevel, m_nExp } = skill;
    const currentLevel = m_nLevel ? TemplateReader.getLegionLevelById(m_nID, m_nLevel) : undefined;
    const nextLevel = TemplateReader.getLegionLevelById(m_nID, m_nLevel + 1);
    view.getChild('text_effect').text = view.getChild('text_effect2').text = effectOf(currentLevel);
    view.getChild('text_next_effect').text = nextLevel ? effectOf(nextLevel) : 'max';
    const bar = view.getChild('bar_exp');
    // At the highest level the bar is full.
    bar.max = nextLevel?.exp ?? (m_nExp || 1);
    bar.value = m_nExp;
    bar.text = `${m_nExp}/${nextLevel?.exp ?? '-'}`;

    view.getChild('text_surplus_donate').text = donationsLeftText(skill);
    for (const tier of TIERS) this.drawTier(tier, canDonate);
    view.getChild('list_log').numItems = skill.m_aryLog.length;
  }

  /** Draws the button for a donation, with its price. The price is red if the player has too little. */
  private drawTier(tier: Tier, canDonate: boolean): void {
    const [id, count] = this.priceOf(tier);
    const owned = CharData.getResValue(id);
    // Tiers are numbered from 1, their buttons and prices from 0.
    const button = this.view.getChild(`btn_donate_${(tier - 1) as 0}`);
    const price = this.view.getChild(`com_donate_cost_${(tier - 1) as 0}`);
    button.enabled = canDonate;
    button.showRedPoint(canDonate && LegionData.isSkillShowRedDot(this.skill.m_nID));
    price.icon = ComFunConfig.getIconUrl(id);
    price.title = TemplateReader.getLanguageById2(
      owned >= count ? ENOUGH_TEXT : TOO_FEW_TEXT,
      ComFunConfig.frameValue(owned),
      ComFunConfig.frameValue(count),
    );
  }

  /** Row with the prices and gains of donations. A skill without a level uses the row of level 1. */
  private get level(): Level | undefined {
    const { m_nID, m_nLevel } = this.skill;
    return TemplateReader.getLegionLevelById(m_nID, m_nLevel || 1);
  }

  /** Price of a donation. The table has it as "type:item:count". */
  private priceOf(tier: Tier): [item: number, count: number] {
    const [, item = 0, count = 0] = splitPlaces(this.level?.[`cost${tier}`], ':').map(Number);
    return [item, count];
  }

  /** Makes a donation. If it costs gold, asks the player first. */
  private donate(tier: Tier): void {
    const [itemID, demandNum] = this.priceOf(tier);
    const send = () => this.send(tier);
    if (CharData.getResValue(itemID) < demandNum) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum });
      QF_SoundManager.playOtherSound(TOO_FEW_SOUND);
    } else if (itemID === D.RESOURCE_ID_GOLD) {
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.LEGION_SKILL_COST_GOLD,
        price: demandNum,
        // The skill's level may rise while the confirmation window is open, which changes the price.
        about: () => String(this.priceOf(tier)),
        content: TemplateReader.getLanguageById2(ASK_GOLD_TEXT, demandNum),
        okHandler: Callback.of(null, send),
      });
    } else send();
  }

  /** Sends a donation. Its gains float up as texts as soon as the server has confirmed it. */
  private send(type: Tier): void {
    // Computed now: the reply changes the skill's level and the experience that the legion can still gain today.
    const lines = gainLines(this.level!, type, LegionData.inst.m_nDaySurplusExp);
    const showGains = () =>
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'fadeIn',
        x: stage.width / 2,
        y: stage.height / 2,
        mapParam: { aryItem: lines },
      });
    LegionLogic.sendSetSkillDonate({ id: this.skill.m_nID, type }, Callback.of(null, showGains));
  }
}

/** Whether the player can still donate to a skill today, and how often. */
function donationsLeftText({ m_nState }: LegionSkillData): string {
  const isLocked = m_nState === 0;
  const donationsLeft = LegionData.getSurplusDonateCount();
  if (isLocked) return TemplateReader.getLanguageById(Text.SKILL_LOCKED);
  if (!donationsLeft) return TemplateReader.getLanguageById(NONE_LEFT_TEXT);
  return `${TemplateReader.getLanguageById(LEFT_TEXT)}${donationsLeft}/${LegionData.inst.levelRow?.jcount}`;
}
