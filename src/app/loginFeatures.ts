// Features needed before the login. src/app/features.ts lists all.
import '../net/register';
import '../platform/register';
import '../ui/widgets/messagesRegister';
import './register';
