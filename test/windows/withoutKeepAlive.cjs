// Wine does not know the option that times a connection's signs of life, and every `fetch` would fail on it.
process.binding('tcp_wrap').TCP.prototype.setKeepAlive = () => 0
