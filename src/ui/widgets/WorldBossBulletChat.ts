import { ManageBasis } from '../../core/ManageBasis';
import { safeText } from '../../core/safeText';
import { TemplateReader } from '../../core/TemplateReader';
import { Page } from '../framework/Page';

/** A chat message with the head of its writer, or a notice of the server. */
export interface BulletData {
  content?: string;
  headFrame?: string;
  noticeId?: number;
  textParams?: (string | number)[];
}

/** Kinds of messages, and pages of "c_type". */
enum BulletKind {
  CHAT,
  NOTICE,
}
const BORDER = 16;

/** One message that flies across a panel. */
export class WorldBossBulletChat extends Page<'Common/com_bulletSc'> {
  lane = 0;
  /** Milliseconds before the message starts to move. */
  delay = 0;
  kind = 0;

  constructor() {
    super('Common/com_bulletSc');
    this.touchable = false;
  }

  /** Shows a chat message with the head of its writer, or a notice. The component becomes as wide as the text. */
  setData(data: BulletData, kind: number = BulletKind.CHAT): void {
    this.kind = kind;
    this.view.setPage('c_type', kind);
    const isNotice = kind !== BulletKind.CHAT;
    const text = this.view.getChild(isNotice ? 'text_res' : 'title');
    if (isNotice) {
      const row = TemplateReader.getTemplateById(TemplateReader.NOTICE, data.noticeId);
      if (row) text.text = TemplateReader.formate2(row.title, data.textParams ?? []);
    } else {
      text.text = safeText(data.content ?? '');
      ManageBasis.classes.PlayerHeadFrameLogic.showHeadOf(this.view.getChild('com_head'), data.headFrame);
    }
    this.view.width = text.x + text.width + (isNotice ? 0 : BORDER);
    this.setSize(this.view.width, this.view.height);
  }
}
