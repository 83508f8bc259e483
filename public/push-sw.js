// The same worker under the name by which push registers it: two different ones would evict each other.
importScripts('/cache-sw.js');
