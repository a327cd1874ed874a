export { Mail } from './Mail';
export { MailDes } from './MailDes';
export { MailMember } from './MailMember';
export { MailWrite } from './MailWrite';
