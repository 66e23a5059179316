// Browsers show a page's notifications through a worker. A press brings the page back to the front.
self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(event.notification.data));
});

async function openApp(data) {
  const [page] = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (!page) return self.clients.openWindow('/');
  page.postMessage({ pressedNotification: data });
  return page.focus();
}
