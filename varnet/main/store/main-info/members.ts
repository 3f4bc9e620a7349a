import { action } from 'mobx';
import { getText } from '../../../shared/lang';
import { text } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { type ToastCloser, toast } from '../../../shared/widgets/toast';
import { io } from '../../io';
import { setNewPassword } from '../new-password';

const WRONG_OLD_PASSWORD = '10002012';

/** The user as a member of the organisation, and those he looks up in it. */
export function members() {
  /**
   * Closes the message about a wrong old password, which stays until the user closes it or tries
   * again.
   */
  let closeWrongPassword: ToastCloser | undefined;

  return {
    revisePwd: action('修改密码', async (data: { password: string; newPwd: string }) => {
      closeWrongPassword?.();
      const answer = await setNewPassword('2', data.password, data.newPwd);
      const errCode = answer.res.err_code;
      if (errCode === WRONG_OLD_PASSWORD) {
        closeWrongPassword = toast.error({
          content: getText('changePassword.retry', '$0，请重新输入', [
            text(answer.err_msg ?? answer.res.err_msg),
          ]),
          closable: true,
        });
      } else {
        requestTip.show({ errType: 'resetPwd', errCode });
      }
      return answer;
    }),

    getCustomUserInfo: action('获取用户信息及管理员设置的展示模式', (uid: string) =>
      io.user.GoGetUserinfo({ target_uid: uid, web_support: 1 }),
    ),

    deleteCloudPeople: action('删除联系人', ({ uid }: { uid: string }) =>
      io.cloudContacts.GoRemoveContacts({ contactor_uid: uid }),
    ),
  };
}
