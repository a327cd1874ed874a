import { ComPublicData } from '../../core/ComPublicData';

/** Data of a notice that slides in at the top of the screen. */
export class ComNoticeParam extends ComPublicData {
  noticeID = 0;
  noticeParam = '';
  aryTextParam: (string | number)[] = [];
}
