import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { BagData } from '../items/BagData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { beastPropList, starItemsNeeded } from './beastRules';
import { DrumSpectrumDt } from './DrumSpectrumDt';
import { ScoreOperation } from './scoreRules';
import { beastRow } from './temple/beasts';
import { TempleData } from './TempleData';

const FLAT = 1;
const PERCENT = 2;

type AttributeChange = [key: string, kind: number, now: number, next: number];

const stars = () => TemplateReader.getTemplateArray(TemplateReader.HORSESTAR);

/** Requests and rules for the musical scores of the war drum, and for the stars of god beasts. */
export class TempleLogic {
  /** Continues the tutorial when the reply to `sendDrumSpectrumReq` arrives; null outside that step of the tutorial. */
  static guideHandler: (() => void) | null = null;

  static clear(): void {
    TempleData.drumSpectrumDt = null;
    TempleLogic.guideHandler = null;
  }
  static readonly clearData = TempleLogic.clear;

  /** `type` is the number of a musical score from 1, or 0 for all. `site` is the number of the voice to activate. */
  static sendDrumSpectrumReq(type: number, operateType: number, site: number): void {
    // The tutorial has a step to activate all voices. That step ends when the server has activated them.
    const continuesTutorial = SysGameConfig.GUIDE_ONGOING && operateType === ScoreOperation.ACTIVATE_ALL;
    if (continuesTutorial)
      TempleLogic.guideHandler = () => GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    Requests.send(
      Proto.API.ProtoPlayer_PlayerOperateZhanguMusicScoreReq,
      { type, operateType, site },
      { once: true, ...(continuesTutorial && { guide: SysGameConfig.GUIDE_CURSTEPID }) },
    );
  }

  /** Requests all musical scores. */
  static requestScores(): void {
    TempleLogic.sendDrumSpectrumReq(0, ScoreOperation.GET, 0);
  }

  /** Stores all musical scores, or the one that the player has changed, and shows items returned by a reset. */
  static recvDrumSpectrumResp(reply: Reply<'ProtoPlayer_PlayerOperateZhanguMusicScoreReq'>): void {
    const scores = (TempleData.drumSpectrumDt ??= new DrumSpectrumDt());
    const isOneScore = reply.type > 0;
    // A change cannot be stored before the scores themselves are known.
    if (isOneScore && !scores.dts.length) {
      TempleLogic.requestScores();
      return;
    }
    if (isOneScore) scores.update(reply);
    else scores.init(reply);
    if (reply.resetItemStrs) showRewards(reply.resetItemStrs);
    GameEventManager.event(GameEventType.TEMPLE_DRUMSPECTRUM);
    const continueTutorial = TempleLogic.guideHandler;
    TempleLogic.guideHandler = null;
    continueTutorial?.();
  }

  // God beasts

  /** Whether the player owns enough items to give one of the beasts its next star. */
  static redPointCheckHorseStar(beasts: readonly number[] | null, starOf: Record<number, number>): boolean {
    return (beasts ?? []).some((id) =>
      TempleLogic.redPointCheckHorseStarOne(id, starOf[id] ?? 0, BagData.inst.getItemNum(beastRow(id)?.cost_star ?? 0)),
    );
  }

  static redPointCheckHorseStarOne(id: number, star: number, owned: number): boolean {
    return owned >= starItemsNeeded(stars()[star + 1], beastRow(id)?.quality ?? 0);
  }

  static getHorseMaxStar(): number {
    return stars().length - 1;
  }

  /**
   * Attributes of a beast as [attribute, 1 flat or 2 percent, current value, value at the next star]. At the highest star
   * the last value is 0.
   */
  static getHorsePropArr(id: number, star: number): AttributeChange[] | undefined {
    const row = beastRow(id);
    if (!row) return undefined;
    const highestStar = TempleLogic.getHorseMaxStar();
    const current = beastPropList(row, stars(), Math.min(star, highestStar));
    const next = star < highestStar ? beastPropList(row, stars(), star + 1) : [];
    const flatBonuses = current.map(({ key, flat }, i): AttributeChange => {
      const { flat: nextFlat = 0 } = next[i] ?? {};
      return [key, FLAT, Math.round(flat), Math.round(nextFlat)];
    });
    const percentBonuses = current.map(({ key, share }, i): AttributeChange => {
      const { share: nextShare = 0 } = next[i] ?? {};
      // Shares are in ten-thousandths.
      return [key, PERCENT, Math.round(share / 100), Math.round(nextShare / 100)];
    });
    return [...flatBonuses, ...percentBonuses];
  }
}
