/*
 * Reads a request from the page's address, asks guests to sign in, and then starts the download or
 * goes to the resource. The query is cleared once a request is dealt with, while the notice, file
 * id and way back live on in state for the notice bar.
 */
import { useEffect, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { requestGuestLogin } from '#core/guest/guest-preview.ts';
import { messageOf } from '#core/request/errors.ts';
import { useSession } from '#core/session/session.ts';
import { downloadPublicResourceFile } from '../../../client/public-resources.ts';
import { RESOURCE_SLUG } from '../../../contract/public-resources.ts';

/**
 * Accepts a UUID in lowercase only; the anchors refuse anything before or after it.
 */
const FILE_ID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** What a public page wanted when it sent somebody here to sign in: a document to download, or to come back to it. */
export function useLinkedResource() {
  const [query, setQuery] = useSearchParams();
  const isSignedIn = Boolean(useSession().session);
  const file = query.get('downloadFile');
  const slug = query.get('openResource');
  const [notice, setNotice] = useState('');
  const [fileId, setFileId] = useState('');
  const [backTo, setBackTo] = useState('');
  const handled = useRef<string>(null);
  const isShown = useRef(false);

  useEffect(() => {
    // Set in the effect and not just initially, because React may run the clean-up and then the
    // effect again.
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  useEffect(() => {
    if (!isSignedIn && (file || slug)) requestGuestLogin();
  }, [isSignedIn, file, slug]);

  const dropFromQuery = (...names: string[]) =>
    setQuery(
      (now) => {
        for (const name of names) now.delete(name);
        return now;
      },
      { replace: true },
    );

  async function download(id: string) {
    try {
      await downloadPublicResourceFile(id);
      setNotice('原文件已交给浏览器下载。若未开始，可点击“继续下载”。');
    } catch (error) {
      setNotice(messageOf(error, '下载失败，请重试。'));
    }
  }

  async function downloadLinked(id: string) {
    if (!FILE_ID.test(id)) {
      setNotice('下载地址无效，请返回资源中心重新选择。');
    } else {
      const resource = query.get('resource') ?? '';
      // Kept before the download starts, so the retry button is there even if it fails.
      setFileId(id);
      if (RESOURCE_SLUG.test(resource)) setBackTo(resource);
      setNotice('登录成功，正在继续下载原文件…');
      await download(id);
    }
    // Changing the query navigates, which must not happen after the teacher has left the page.
    if (isShown.current) dropFromQuery('downloadFile', 'resource');
  }

  function openLinked(resource: string) {
    // Replaces the history entry, so going back does not land here and redirect again.
    if (RESOURCE_SLUG.test(resource)) return window.location.replace(`/resources/${resource}`);
    setNotice('资源地址无效，请重新选择。');
    dropFromQuery('openResource');
  }

  // Once for each address, however often the page is drawn.
  useEffect(() => {
    if (!isSignedIn) return;
    if (slug !== null) openLinked(slug);
    if (file === null || file === handled.current) return;
    // Marked before starting, because the notices set during the download redraw the page while
    // the query still names the file.
    handled.current = file;
    void downloadLinked(file);
  });

  return { notice, fileId, backTo, downloadAgain: () => download(fileId) };
}

export type LinkedResource = ReturnType<typeof useLinkedResource>;
